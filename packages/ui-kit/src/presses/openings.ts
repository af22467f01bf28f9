// After Enter in a search box, the user expects a record to open and types on without looking. So typing is ignored while the
// record is being opened, and for a moment after nothing has opened.
import { LOOKS_UP_MS, UNSEEN_MS } from './notice.ts';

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

/**
 * Call this when the user leaves an invalid text by going back to the previous text box. If a press just before had no effect, typing
 * is ignored until `LOOKS_UP_MS` after that press.
 */
export function ignoreTypingUntilNoticed(): void {
  nothingOpenedUntil = nothingOpenedAt + LOOKS_UP_MS;
}

/** Whether typed text and Enter are still ignored because an earlier press opened nothing. */
export const isSoonAfterNothingOpened = (press: UIEvent): boolean => press.timeStamp < nothingOpenedUntil;

export function allowTypingAfterNothingOpened(): void {
  nothingOpenedUntil = 0;
}

/**
 * Call this when the user moves on to another record or text box. Typing is allowed again if the user can have seen that the press
 * before had no effect.
 */
export function allowTypingOnceSeen(press: UIEvent): void {
  if (press.timeStamp - nothingOpenedAt >= UNSEEN_MS) allowTypingAfterNothingOpened();
}
