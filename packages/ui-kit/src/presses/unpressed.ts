// Text that comes by no key which could be dropped: a word that an input method composes, or what another program puts in.
import { drop, missed } from './missed.ts';

type TextBox = HTMLInputElement | HTMLTextAreaElement;

/** While the notice stands, none of it is taken: what was composed goes out again, and the page never hears of it. */
export function hearUnpressed(): () => void {
  let before: { box: TextBox; text: string; from: number | null; to: number | null } | null = null;

  function hearStart({ target: box }: Event): void {
    const isTextBox = box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement;
    before = missed() && isTextBox ? { box, text: box.value, from: box.selectionStart, to: box.selectionEnd } : null;
  }

  function hearEnd(event: Event): void {
    if (!before) return;
    event.stopImmediatePropagation();
    const { box, text, from, to } = before;
    before = null;
    box.value = text;
    if (from !== null) box.setSelectionRange(from, to);
  }

  const end = new AbortController();
  const first = { capture: true, signal: end.signal };
  window.addEventListener('compositionstart', hearStart, first);
  window.addEventListener('input', event => before && event.stopImmediatePropagation(), first);
  window.addEventListener('compositionend', hearEnd, first);
  window.addEventListener('beforeinput', event => missed() && event.inputType === 'insertText' && drop(event), first);
  return () => end.abort();
}
