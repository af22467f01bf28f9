// Limits undo to the focused text box. The browser's undo could otherwise change another box, or restore text that was typed for
// another record.

type TextBox = HTMLInputElement | HTMLTextAreaElement;

/** The last known text of each box. If the text has changed without an `input` event, the program has changed it. */
const seen = new WeakMap<TextBox, string>();
/**
 * The text that the program last wrote into each box, and whether the user has typed since. Undo must not go back beyond the
 * program's text.
 */
const written = new WeakMap<TextBox, { text: string; isTypedOn: boolean }>();

const isTextBox = (target: EventTarget | null): target is TextBox =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

function look({ target }: Event): void {
  if (!isTextBox(target)) return;
  const text = target.value;
  if (seen.has(target) && seen.get(target) !== text) written.set(target, { text, isTypedOn: false });
  seen.set(target, text);
}

function noteTyped({ target }: Event): void {
  if (!isTextBox(target)) return;
  seen.set(target, target.value);
  const start = written.get(target);
  if (start) start.isTypedOn = true;
}

/** False if undo or redo would change another text box, or text that the application has set. */
function isOwnHistory({ target, inputType }: InputEvent): boolean {
  if (target !== document.activeElement) return false;
  const start = isTextBox(target) && written.get(target);
  if (!start) return true;
  return inputType === 'historyRedo' ? start.isTypedOn : seen.get(target) !== start.text;
}

export function limitUndoToFocusedBox(): void {
  const first = { capture: true };
  for (const type of ['focusin', 'keydown', 'beforeinput']) addEventListener(type, look, first);
  addEventListener('input', noteTyped, first);
  addEventListener(
    'beforeinput',
    event => {
      if (event.inputType.startsWith('history') && !isOwnHistory(event)) event.preventDefault();
    },
    first,
  );
}
