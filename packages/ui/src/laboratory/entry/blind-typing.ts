// Users type a column of values from a printout without looking at the screen. If Enter doesn't move the focus on, the next keys
// are meant for another value. This module drops such keys.
import { ignorePressAndTyping, isPartOfPress, LOOKS_UP_MS, leadsAlong, REACTS_MS, typesIntoBox, UNSEEN_MS } from '@orvane/ui-kit';
import { entryFieldOf } from './entry-stops.ts';
import type { ValueControl } from './use-value-typing.ts';

let heldBack: { field: ValueControl; at: number } | null = null;

/** Notes that the user pressed a key to go on, but the focus stayed in the same value. Keys typed next may be dropped. */
export function noteFocusStayed(): void {
  const field = entryFieldOf(document.activeElement);
  heldBack = field && { field, at: performance.now() };
}

/**
 * Calls `noteFocusStayed` only if the focus is still in one of these lab tests. A user who has moved the focus to another test
 * knows where they type, so no keys need to be ignored.
 */
export function noteFocusStayedIn(labTestIds: readonly string[]): void {
  const at = entryFieldOf(document.activeElement)?.dataset.test;
  if (at !== undefined && labTestIds.includes(at)) noteFocusStayed();
}

/** The value far outside its range that the user has chosen to correct, with its text at that moment. */
let toChange: { field: ValueControl; value: string; at: number } | null = null;

export function noteValueToCorrect(): void {
  const field = entryFieldOf(document.activeElement);
  toChange = field && { field, value: field.value, at: performance.now() };
}

/**
 * Whether the user chose to correct a value, but then pressed ↑ or ↓ at once. The arrow was meant to open another patient, but
 * would move the focus to another value of the same patient.
 */
function passesChange(event: KeyboardEvent): boolean {
  if (!toChange || event.target !== toChange.field || !leadsAlong(event)) return false;
  return event.timeStamp - toChange.at < UNSEEN_MS && toChange.field.value === toChange.value;
}

/**
 * Stops ignoring keys that the user types without seeing where the focus is. Called when the user clicks or answers a question,
 * or after the focus has moved to another value.
 */
export function forgetBlockedMove(): void {
  heldBack = null;
  toChange = null;
}

const LEADS_ON: ReadonlySet<string> = new Set(['Enter', 'Tab', 'ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight']);

/**
 * Drops a key that the user typed without seeing that the focus had stayed in the same value, and all keys after it. Also drops a
 * held Tab key, which would skip values. Returns whether the key was dropped.
 */
export function dropBlindKey(event: KeyboardEvent): boolean {
  const { key, repeat, target, timeStamp } = event;
  if (repeat && key === 'Tab') {
    event.preventDefault();
    return true;
  }
  if (passesChange(event)) {
    ignorePressAndTyping(event);
    return true;
  }
  if (!heldBack || isPartOfPress(event)) return false;
  if (target === heldBack.field && movesInText(event, heldBack.field)) {
    forgetBlockedMove();
    return false;
  }
  const isUnseen = timeStamp - heldBack.at < seenAfter(event, heldBack.field);
  // Enter, Tab and the arrow keys still work in a value's field. On a question's buttons they may be dropped, because the user
  // would answer a question without having read it.
  if (LEADS_ON.has(key) && entryFieldOf(target)) {
    if (isUnseen) heldBack.at = timeStamp;
    else forgetBlockedMove();
    return false;
  }
  forgetBlockedMove();
  if (isUnseen) ignorePressAndTyping(event);
  return isUnseen;
}

/** Whether ← or → can still move the cursor within the field's text. */
export function movesInText({ key }: Pick<KeyboardEvent, 'key'>, { value, selectionEnd }: ValueControl): boolean {
  const at = selectionEnd ?? 0;
  return (key === 'ArrowLeft' && at > 0) || (key === 'ArrowRight' && at < value.length);
}

/**
 * How long, in ms, a key counts as typed without looking at the screen. The time is counted from the key that should have moved
 * the focus out of `field`, but didn't.
 */
function seenAfter(event: KeyboardEvent, field: ValueControl): number {
  // Users who see that a value is invalid usually correct it. If they leave it instead, they probably aren't looking at the
  // screen, so this time is longer than for a valid value.
  if (event.target !== field || LEADS_ON.has(event.key)) return field.ariaInvalid === 'true' ? LOOKS_UP_MS : REACTS_MS;
  if (!typesIntoBox(event)) return 0;
  const isTypedAnew = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  return isTypedAnew ? REACTS_MS : LOOKS_UP_MS;
}
