// The browser keeps one history for all that is typed in the window. Ctrl+Z would take back the last of it wherever that stands, as
// in the row above, and in a box that shows another record by now it would bring up what was typed for the one before.

type TextBox = HTMLInputElement | HTMLTextAreaElement;

/** The text of each box when it was last looked at. */
const seen = new WeakMap<TextBox, string>();
/** What the program last wrote over the typing in a box: its history begins there. */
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

/** Whether the box with the keyboard has something of its own to take back, or to bring again. */
function isOwnHistory({ target, inputType }: InputEvent): boolean {
  if (target !== document.activeElement) return false;
  const start = isTextBox(target) && written.get(target);
  if (!start) return true;
  return inputType === 'historyRedo' ? start.isTypedOn : seen.get(target) !== start.text;
}

export function keepUndoToTheBox(): void {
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
