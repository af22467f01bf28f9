// Users type a column of values from a printout without looking at the screen. If Enter doesn't move the focus to the next field,
// they type the next value into the wrong field. This module ignores the keys typed for that value.
import {
  ignorePressAndTypingUntilNoticeClosed,
  isIncompletePress,
  LOOKS_UP_MS,
  leadsAlong,
  REACTS_MS,
  typesIntoBox,
  UNSEEN_MS,
} from '@orvane/ui-kit';
import { entryFieldOf } from './entry-stops.ts';
import type { ValueControl } from './use-value-typing.ts';

let heldBack: { field: ValueControl; at: number } | null = null;

/**
 * Call this if the user pressed a key to leave a field, but the focus stayed there. Text typed right after that is ignored,
 * because it was probably meant for the next field.
 */
export function guardAgainstBlindTyping(): void {
  const field = entryFieldOf(document.activeElement);
  heldBack = field && { field, at: performance.now() };
}

/**
 * Call this if these tests couldn't be submitted. If the focus is still in one of them, text typed right after that is ignored,
 * because it was probably meant for another field.
 */
export function guardAgainstBlindTypingIn(labTestIds: readonly string[]): void {
  const at = entryFieldOf(document.activeElement)?.dataset.test;
  if (at !== undefined && labTestIds.includes(at)) guardAgainstBlindTyping();
}

/**
 * The field that the user has just chosen to correct, because its value is far outside the range. `value` is the field's text at
 * that time. If the text has changed, the user has typed since.
 */
let toChange: { field: ValueControl; value: string; at: number } | null = null;

/**
 * Call this when the user has chosen to correct a value. ↑ and ↓ are then ignored for a moment or until the user types, because
 * they would move the focus away from the value.
 */
export function ignoreArrowKeysUntilCorrected(): void {
  const field = entryFieldOf(document.activeElement);
  toChange = field && { field, value: field.value, at: performance.now() };
}

/**
 * Whether the user pressed ↑ or ↓ right after choosing to correct a value. Such a key is ignored. It would move the focus away
 * from the value before the user has seen that the value has the focus.
 */
function passesChange(event: KeyboardEvent): boolean {
  if (!toChange || event.target !== toChange.field || !leadsAlong(event)) return false;
  return event.timeStamp - toChange.at < UNSEEN_MS && toChange.field.value === toChange.value;
}

/**
 * Stops ignoring keys that were probably meant for another value. Called when the user clicks or answers a question, or after the
 * focus has moved to another value.
 */
export function stopGuardingAgainstBlindTyping(): void {
  heldBack = null;
  toChange = null;
}

const LEADS_ON: ReadonlySet<string> = new Set(['Enter', 'Tab', 'ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight']);

/**
 * Ignores a key that the user probably meant for another field, and Tab if it is held down. Returns true if the key was ignored.
 */
export function ignoreKeyMeantElsewhere(event: KeyboardEvent): boolean {
  const { key, repeat, target, timeStamp } = event;
  if (repeat && key === 'Tab') {
    event.preventDefault();
    return true;
  }
  if (passesChange(event)) {
    ignorePressAndTypingUntilNoticeClosed(event);
    return true;
  }
  if (!heldBack || isIncompletePress(event)) return false;
  if (target === heldBack.field && movesInText(event, heldBack.field)) {
    stopGuardingAgainstBlindTyping();
    return false;
  }
  const isUnseen = timeStamp - heldBack.at < seenAfter(event, heldBack.field);
  // A question may have appeared that the user hasn't read yet. Enter, Tab and the arrow keys are then ignored on its buttons,
  // but still work in a value's field.
  if (LEADS_ON.has(key) && entryFieldOf(target)) {
    if (isUnseen) heldBack.at = timeStamp;
    else stopGuardingAgainstBlindTyping();
    return false;
  }
  stopGuardingAgainstBlindTyping();
  if (isUnseen) ignorePressAndTypingUntilNoticeClosed(event);
  return isUnseen;
}

/** Whether ← or → can still move the cursor within the field's text. */
export function movesInText({ key }: Pick<KeyboardEvent, 'key'>, { value, selectionEnd }: ValueControl): boolean {
  const at = selectionEnd ?? 0;
  return (key === 'ArrowLeft' && at > 0) || (key === 'ArrowRight' && at < value.length);
}

/**
 * The user pressed a key such as Enter, but the focus stayed in `field`. Returns the time in ms that the user needs to notice
 * this. Keys typed during this time may be meant for another field.
 */
function seenAfter(event: KeyboardEvent, field: ValueControl): number {
  // Users who try to leave a field with an invalid value probably aren't looking at the screen. So the next keys are ignored for
  // longer.
  if (event.target !== field || LEADS_ON.has(event.key)) return field.ariaInvalid === 'true' ? LOOKS_UP_MS : REACTS_MS;
  if (!typesIntoBox(event)) return 0;
  const isTypedAnew = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  return isTypedAnew ? REACTS_MS : LOOKS_UP_MS;
}
