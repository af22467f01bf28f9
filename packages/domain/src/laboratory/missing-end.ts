// A text can be too long for a value of a test. Then only its beginning is saved, with a mark in place of the rest. A test with
// such a text can't be released.
import { VALUE_MAX } from '../text-limits.ts';

/** This mark replaces the end of a text that was too long to be saved. */
export const END_MISSING = '… [end missing]';

const graphemes = new Intl.Segmenter('en', { granularity: 'grapheme' });

/** Shortens a text to `VALUE_MAX` and marks that its end is missing. Cuts between two whole characters. */
export function cutLongText(text: string): string {
  const room = VALUE_MAX - END_MISSING.length;
  return text.slice(0, graphemes.segment(text).containing(room)?.index) + END_MISSING;
}

/** Matches the mark even if some of its characters were deleted. The lookahead tries every position of the text. */
const PARTIAL_MARK = /(?=(…? ?\[?e?n?d? ?m?i?s?s?i?n?g?\]?))/g;

/** A mark whose last characters were deleted. Its bracket isn't closed. */
const UNCLOSED_MARK = /… \[[^\]]*$/;

/**
 * Whether a text contains the mark for a missing end. Up to three characters of the mark may have been deleted, or more at its
 * end. The words "end missing" alone don't count, because they may describe a sample.
 */
export function isEndMissing(text: string): boolean {
  if (UNCLOSED_MARK.test(text)) return true;
  return [...text.matchAll(PARTIAL_MARK)].some(({ 1: part = '', index }) => {
    if (part.length < END_MISSING.length - 3) return false;
    // In "[distal end missing]", the bracket is opened before these words, so they aren't the mark.
    return /[…[]/.test(part) || (part.endsWith(']') && !/\[[^\]]*$/.test(text.slice(0, index)));
  });
}
