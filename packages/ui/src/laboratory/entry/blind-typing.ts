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
 * Calls `noteFocusStayed` only if the focus is still in one of these lab tests. A user who has moved to another test meanwhile knows
 * where they type.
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

/** Stops dropping keys. Called when the user clicks or answers a question, or when the focus was moved to another value. */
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
  // In a value's field, Enter, Tab and the arrows are let through. On the buttons of a question, they would answer it.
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

/** How long, in ms, after the focus stayed in `field` a key still counts as typed without looking at the screen. */
function seenAfter(event: KeyboardEvent, field: ValueControl): number {
  // Most users who see that a value is invalid correct it before they leave it. So a key that leaves an invalid value counts as
  // unseen for longer than one that leaves a valid value.
  if (event.target !== field || LEADS_ON.has(event.key)) return field.ariaInvalid === 'true' ? LOOKS_UP_MS : REACTS_MS;
  if (!typesIntoBox(event)) return 0;
  const isTypedAnew = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  return isTypedAnew ? REACTS_MS : LOOKS_UP_MS;
}
