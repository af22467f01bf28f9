// After Enter in a search people type results at once. A busy computer needs up to a quarter of a second to open the first value, so
// the keys wait for it and are then typed there in their order. If nothing opens, they are ignored.
import { isTypingField } from './boxes.ts';
import { noteNothingOpened } from './hear-presses.ts';
import { drop, ignorePressAndTyping, LOOKS_UP_MS, startIgnoringTyping } from './notice.ts';
import { isLockKey, isPartOfPress, typesText } from './which-key.ts';

/** The control that the keys wait for, as a selector, and what had the focus before. */
let opening: { place: string; from: Element | null } | null = null;
let waiting: KeyboardEvent[] = [];
let pressedAt = 0;
let frame = 0;

/** Something opens, in which a control that matches `place` will take the focus. */
export function holdKeysUntilOpened(place: string): void {
  opening = { place, from: document.activeElement };
  pressedAt = performance.now();
}

/** Nothing opens after all, or nothing in it can be typed into. */
export function dropHeldKeys(): void {
  if (!opening) return;
  if (giveUp()) startIgnoringTyping();
  else noteNothingOpened();
}

/** Forgets the waiting keys. Returns whether there was more than a second Enter, which nobody misses. */
function giveUp(): boolean {
  const isTyped = waiting.some(({ key }) => key !== 'Enter');
  opening = null;
  waiting = [];
  return isTyped;
}

/** Types one key in each frame, since a key may move the focus or open what the next ones are for. */
function typeNext(): void {
  cancelAnimationFrame(frame);
  frame = requestAnimationFrame(() => {
    const key = opening ? undefined : waiting.shift();
    if (!key) return;
    press(key);
    typeNext();
  });
}

const EDITS: Partial<Record<string, string>> = { Backspace: 'delete', Delete: 'forwardDelete' };

/** Browsers don't type for a key event that a page makes, so this does it in their place. */
function press(key: KeyboardEvent): void {
  const control = document.activeElement ?? document.body;
  const event = new KeyboardEvent('keydown', key);
  if (!control.dispatchEvent(event)) return;
  const edit = EDITS[event.key];
  if (isTypingField(control) && typesText(event)) document.execCommand('insertText', false, event.key);
  else if (isTypingField(control) && edit) document.execCommand(edit);
  else if (control instanceof HTMLButtonElement && event.key === 'Enter') control.click();
  else ignorePressAndTyping(event);
}

/** Has to be called before anything else listens to keys. */
export function queueKeysTypedAhead(): () => void {
  function hearKey(event: KeyboardEvent): void {
    if (isPartOfPress(event) || !event.isTrusted) return;
    const { key, timeStamp } = event;
    const leadsAway = key === 'Escape' || (key !== 'Enter' && (event.ctrlKey || event.altKey || event.metaKey));
    if (leadsAway || (opening && timeStamp - pressedAt >= LOOKS_UP_MS)) {
      if (giveUp() && !isLockKey(event)) ignorePressAndTyping(event);
    } else if (opening || waiting.length > 0) {
      drop(event);
      waiting.push(event);
      pressedAt = timeStamp;
    }
  }

  function hearFocus({ target }: FocusEvent): void {
    if (!opening || target === opening.from || !(target instanceof Element)) return;
    if (!target.matches(opening.place)) {
      dropHeldKeys();
      return;
    }
    opening = null;
    // The second of two quick Enters would skip the first value.
    while (isTypingField(target) && waiting[0]?.key === 'Enter') waiting.shift();
    typeNext();
  }

  const end = new AbortController();
  const first = { capture: true, signal: end.signal };
  window.addEventListener('keydown', hearKey, first);
  window.addEventListener('focusin', hearFocus, first);
  // A click is meant for what is there now, but the keys before it were ignored.
  window.addEventListener('mousedown', () => giveUp() && startIgnoringTyping(), first);
  return () => end.abort();
}
