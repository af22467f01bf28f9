// If the screen changes while the user is typing, a notice appears, and key presses are ignored until it is closed. Input methods
// (IME) and other programs can still insert text without a key press. Such text is removed again.
import { drop, noticeShownAt } from './notice.ts';

type TextBox = HTMLInputElement | HTMLTextAreaElement;

/** A text box with its text and selection at one moment. */
type Snapshot = { box: TextBox; text: string; from: number | null; to: number | null };

export function undoTextInsertedDuringNotice(): () => void {
  /** The text box in which an input method (IME) is composing a word, and the text to restore if that word is ignored. */
  let before: Snapshot | null = null;
  /**
   * True if the notice about ignored keys was visible while an input method was composing the current word. The rest of that word
   * is then ignored, even after the notice has closed.
   */
  let isIgnored = false;

  function hearStart({ target }: Event): void {
    before = snapshotOf(target);
    isIgnored = noticeShownAt() !== null;
  }

  function hearInput(event: Event): void {
    if (!before) return;
    isIgnored ||= noticeShownAt() !== null;
    if (isIgnored) event.stopImmediatePropagation();
    else before = snapshotOf(event.target);
  }

  function hearEnd(event: Event): void {
    const last = before;
    before = null;
    if (!last || !isIgnored) return;
    event.stopImmediatePropagation();
    const { box, text, from, to } = last;
    box.value = text;
    if (from !== null) box.setSelectionRange(from, to);
  }

  const end = new AbortController();
  const first = { capture: true, signal: end.signal };
  window.addEventListener('compositionstart', hearStart, first);
  window.addEventListener('input', hearInput, first);
  window.addEventListener('compositionend', hearEnd, first);
  window.addEventListener(
    'beforeinput',
    event => noticeShownAt() !== null && event.inputType === 'insertText' && drop(event),
    first,
  );
  return () => end.abort();
}

function snapshotOf(box: EventTarget | null): Snapshot | null {
  const isTextBox = box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement;
  return isTextBox ? { box, text: box.value, from: box.selectionStart, to: box.selectionEnd } : null;
}
