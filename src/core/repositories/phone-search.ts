// A phone is stored as it was typed, and looked for with other gaps between its digits, or with none.
import { phoneDigits } from '@orvane/domain';

// Also the unseen signs for the direction of writing that come with a number copied from a chat.
const GAPS = '- \t\u00A0\u2009\u202F\u061C\u200E\u200F\u202A\u202B\u202C\u202D\u202E\u2066\u2067\u2068\u2069';

const withoutGaps = [...GAPS].reduce((text, gap) => `replace(${text}, char(${gap.codePointAt(0)}), '')`, 'phone');

/** For a WHERE over `phone`, with the patterns below. The quick look at the digits in their order spares most phones the other. */
export const PHONE_HAS_DIGITS = `(phone LIKE :inOrder AND ${withoutGaps} LIKE :together)`;

/** The same for a phone that has these digits and no others, with India's code or without it. */
export const IS_PHONE = `(phone LIKE :inOrder AND ${withoutGaps} IN (:digits, '+91' || :digits))`;

export interface DigitPatterns {
  digits: string | null;
  /** Null finds nothing. */
  inOrder: string | null;
  together: string | null;
}

/** What a search looks for among phones, if it is one itself. */
export function digitPatterns(search: string): DigitPatterns {
  const digits = phoneDigits(search);
  if (!digits) return { digits, inOrder: null, together: null };
  return { digits, inOrder: `%${[...digits].join('%')}%`, together: `%${digits}%` };
}
