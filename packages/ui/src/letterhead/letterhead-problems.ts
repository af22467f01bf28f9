/*
 * Holds the sentences that explain to the user why a letterhead change was refused, keyed by
 * refusal code, and the one for fonts that didn't load.
 */
import type { RefusalWords } from '../words/refusal.ts';

export const LETTERHEAD_PROBLEMS: RefusalWords = {
  LETTERHEAD_IN_USE: 'It prints on reports or invoices now, so it can’t be hidden.',
  LETTERHEAD_HIDDEN: 'Unhide it first.',
  NO_VERSION: 'Press Use this in the designer first.',
  NO_DRAFT: 'There is nothing new to use: make a change first.',
  UNKNOWN_PICTURE: 'A picture on the page is not one of this lab’s. Remove it and upload it again.',
};

export const FONTS_FAILED = "The letterhead fonts didn't load, so the page can't be shown exactly.";
