// After Enter in a search box, the user expects a record to open and types on without looking. So typing is ignored while the
// record is being opened, and for a moment after nothing has opened.
import { LOOKS_UP_MS, READS_MS, UNSEEN_MS } from './notice.ts';

/** While a record is being opened from a search box, keys are ignored until this time. In ms since the page was loaded. */
let openingUntil = 0;
/** If a key press or click opened nothing, typed text and Enter are ignored until this time. In ms since the page was loaded. */
let nothingOpenedUntil = 0;
/** When a key press or click last opened nothing, in ms since the page was loaded. */
let nothingOpenedAt = 0;

/**
 * Call this after Enter in a search box. Keys are then ignored until the opened record has the focus, so that they don't change
 * the search. This ends after `LOOKS_UP_MS` at the latest.
 */
export function noteOpening(): void {
  openingUntil = performance.now() + LOOKS_UP_MS;
}

export const isRecordOpening = (press: UIEvent): boolean => press.timeStamp < openingUntil;

/** Stops ignoring keys for a record that is being opened. Returns whether a record was still being opened. */
export function endOpening(): boolean {
  const wasOpening = performance.now() < openingUntil;
  openingUntil = 0;
  return wasOpening;
}

/**
 * Call this if no record got the focus after `noteOpening`. Keys have been ignored since that call. Typed text and Enter stay
 * ignored a little longer, because the user may still be typing.
 */
export function noteOpeningFailed(): void {
  if (endOpening()) ignoreTypingAfterNothingOpened();
}

/**
 * Call this if a key press or click didn't open what the user expected, such as a record. Typed text and Enter are then ignored
 * for `ms` milliseconds, because the user may already be typing as if the record were open.
 */
export function ignoreTypingAfterNothingOpened(ms = UNSEEN_MS): void {
  endOpening();
  nothingOpenedAt = performance.now();
  nothingOpenedUntil = nothingOpenedAt + ms;
}

/** Whether typed text and Enter are still ignored because an earlier press opened nothing. */
export const isSoonAfterNothingOpened = (press: UIEvent): boolean => press.timeStamp < nothingOpenedUntil;

export function allowTypingAfterNothingOpened(): void {
  nothingOpenedUntil = 0;
}

/** Call this when the user chooses another record. Typing is allowed again if the user can have seen that nothing had opened. */
export function allowTypingOnceSeen(press: UIEvent): void {
  if (press.timeStamp - nothingOpenedAt >= UNSEEN_MS) allowTypingAfterNothingOpened();
}

/**
 * Clicks on the open record are ignored until this time, because the user has searched for another one. In ms since the page was
 * loaded. Infinite while the search is running.
 */
let searchedUntil = 0;

/**
 * Call this after Enter in a search box. Clicks on the record that is still open are then ignored for `READS_MS`, or until another
 * one opens. They are probably meant for the record that the user has searched for.
 */
export function noteSearchedRecord(): void {
  searchedUntil = performance.now() + READS_MS;
}

/**
 * Call this after Enter in a search box if the search is still running. Until the search has finished, clicks on the open record
 * or on an unsaved form are ignored. Then call `noteSearchedRecord`, or `forgetSearchedRecord` if the user has given up the search.
 */
export function noteRunningSearch(): void {
  searchedUntil = Number.POSITIVE_INFINITY;
}

/** Call this when a record opens, so that clicks on it count. */
export function forgetSearchedRecord(): void {
  searchedUntil = 0;
}

/** Whether the click was probably meant for the record that the user has searched for, which isn't shown yet. */
export function isForSearchedRecord({ timeStamp, target }: PointerEvent): boolean {
  if (timeStamp >= searchedUntil || !(target instanceof Element)) return false;
  // Once the search has finished, its record is open, or the user goes on with the unsaved form, which looks different from a
  // record.
  const shown = searchedUntil === Number.POSITIVE_INFINITY ? '[data-open-record], [data-unsaved-forms]' : '[data-open-record]';
  return target.closest(shown) !== null;
}
