// Users type a column of values from a printout without looking at the screen. If Enter doesn't move the focus to the next field,
// the screen calls `ignoreTypingAfterNothingOpened`, and the window ignores what is typed for the next value. This module handles
// the keys for which a value's field needs rules of its own.
import {
  allowTypingAfterNothingOpened,
  ignorePressAndTypingUntilNoticeClosed,
  isIncompletePress,
  leadsAlong,
  UNSEEN_MS,
} from '@orvane/ui-kit';

/** When the user last chose to correct a value that is far outside the range, in ms since the page was loaded. */
let correctedAt = Number.NEGATIVE_INFINITY;

/** Call this when the user has chosen to correct a value. ↑ and ↓ are then ignored for a moment. */
export function ignoreArrowKeysAtFirst(): void {
  correctedAt = performance.now();
}

const LEADS_ON: ReadonlySet<string> = new Set(['Enter', 'Tab', 'ArrowDown', 'ArrowUp']);

/** Ignores a key that the user probably meant for another field. Returns true if the key was ignored. */
export function ignoreKeyMeantElsewhere(event: KeyboardEvent): boolean {
  if (isIncompletePress(event)) return false;
  // A held Tab would skip values.
  if (event.repeat && event.key === 'Tab') {
    event.preventDefault();
    return true;
  }
  // The arrow key would move the focus away before the user has seen that the value to correct has the focus.
  if (leadsAlong(event) && event.timeStamp - correctedAt < UNSEEN_MS) {
    ignorePressAndTypingUntilNoticeClosed(event);
    return true;
  }
  // Users who press another key, for example to correct the value, know which field has the focus.
  if (!LEADS_ON.has(event.key)) allowTypingAfterNothingOpened();
  return false;
}
