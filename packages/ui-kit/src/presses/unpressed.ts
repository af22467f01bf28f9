// While the notice is shown, key presses are ignored. But input methods and other programs can insert text without a key press,
// so that text is removed again.
import { drop, noticeShownAt } from './notice.ts';

type TextBox = HTMLInputElement | HTMLTextAreaElement;

/** While the notice about ignored keys is shown, removes text that was inserted without a key press. */
export function undoTextInsertedDuringNotice(): () => void {
  let before: { box: TextBox; text: string; from: number | null; to: number | null } | null = null;

  function hearStart({ target: box }: Event): void {
    const isTextBox = box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement;
    const isIgnored = noticeShownAt() !== null && isTextBox;
    before = isIgnored ? { box, text: box.value, from: box.selectionStart, to: box.selectionEnd } : null;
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
  window.addEventListener(
    'beforeinput',
    event => noticeShownAt() !== null && event.inputType === 'insertText' && drop(event),
    first,
  );
  return () => end.abort();
}
