// People type a column from a printout without looking up. Where a key that should have led on was held back, they believe
// themselves one value further on: what they type next must end up neither in this value nor in one that they reach from it.
import { dropUnseen, isPartOfPress, LOOKS_UP_MS, leadsAlong, REACTS_MS, typesIntoBox, UNSEEN_MS } from '@orvane/ui-kit';
import { stopOf } from './entry-stops.ts';
import type { ValueControl } from './use-value-typing.ts';

let heldBack: { field: ValueControl; at: number } | null = null;

/** The person meant to go on, and the cursor stayed in its value. */
export function holdBack(): void {
  const field = stopOf(document.activeElement);
  heldBack = field && { field, at: performance.now() };
}

/** After a wait for these tests: whoever has gone on to another one meanwhile knows where they type. */
export function holdBackIn(labTestIds: readonly string[]): void {
  const at = stopOf(document.activeElement)?.dataset.test;
  if (at !== undefined && labTestIds.includes(at)) holdBack();
}

/** A doubted value that the person is about to change. */
let toChange: { field: ValueControl; value: string; at: number } | null = null;

export function leaveToChange(): void {
  const field = stopOf(document.activeElement);
  toChange = field && { field, value: field.value, at: performance.now() };
}

/** An arrow that comes instead was meant for the next patient, and would lead to another value of this one. */
function passesChange(event: KeyboardEvent): boolean {
  if (!toChange || event.target !== toChange.field || !leadsAlong(event)) return false;
  return event.timeStamp - toChange.at < UNSEEN_MS && toChange.field.value === toChange.value;
}

/** The person has clicked or answered a question, or the cursor was brought to another value: they know where they are. */
export function lookedUp(): void {
  heldBack = null;
  toChange = null;
}

const LEADS_ON: ReadonlySet<string> = new Set(['Enter', 'Tab', 'ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight']);

/** Drops a key that was typed on unseen, with all that follows, and a held Tab, which would skip values. Answers whether it did. */
export function dropsBlind(event: KeyboardEvent): boolean {
  const { key, repeat, target, timeStamp } = event;
  if (repeat && key === 'Tab') {
    event.preventDefault();
    return true;
  }
  if (passesChange(event)) {
    dropUnseen(event);
    return true;
  }
  if (!heldBack || isPartOfPress(event)) return false;
  if (target === heldBack.field && movesInText(event, heldBack.field)) {
    lookedUp();
    return false;
  }
  const isUnseen = timeStamp - heldBack.at < seenAfter(event, heldBack.field);
  // On the buttons of a question the same keys answer it.
  if (LEADS_ON.has(key) && stopOf(target)) {
    if (isUnseen) heldBack.at = timeStamp;
    else lookedUp();
    return false;
  }
  lookedUp();
  if (isUnseen) dropUnseen(event);
  return isUnseen;
}

/** Whether an arrow leads to another place of the value itself, as for whoever puts it right. */
export function movesInText({ key }: Pick<KeyboardEvent, 'key'>, { value, selectionEnd }: ValueControl): boolean {
  const at = selectionEnd ?? 0;
  return (key === 'ArrowLeft' && at > 0) || (key === 'ArrowRight' && at < value.length);
}

/** How long, in ms, after the cursor was held back in `field` a key can't have been meant for what it does now. */
function seenAfter(event: KeyboardEvent, field: ValueControl): number {
  // Whoever sees that a value is refused puts it right before going anywhere else.
  if (event.target !== field || LEADS_ON.has(event.key)) return field.ariaInvalid === 'true' ? LOOKS_UP_MS : REACTS_MS;
  if (!typesIntoBox(event)) return 0;
  const isTypedAnew = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  return isTypedAnew ? REACTS_MS : LOOKS_UP_MS;
}
