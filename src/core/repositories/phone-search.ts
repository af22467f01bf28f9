// SQL conditions that search for a phone number and ignore spaces and hyphens between its digits. Phone numbers are stored
// exactly as they were typed.
import { phoneSearchDigits, readPhoneSearch } from '@orvane/domain';

// Characters to ignore between the digits of a phone number. Some are invisible and come with numbers copied from a chat.
const GAPS = '- \t\u00A0\u2009\u202F\u061C\u200E\u200F\u202A\u202B\u202C\u202D\u202E\u2066\u2067\u2068\u2069';

const withoutGaps = [...GAPS].reduce((text, gap) => `replace(${text}, char(${gap.codePointAt(0)}), '')`, 'phone');

/**
 * SQL condition: the phone number matches the typed digits, even with spaces or hyphens between them. The pattern `:inOrder`
 * allows any characters between the digits, and quickly excludes most phone numbers. `LIMIT` makes SQLite remove the gaps only
 * once.
 */
export const PHONE_HAS_DIGITS = `(:inOrder IS NOT NULL AND phone LIKE :inOrder AND (
  SELECT text LIKE :together OR text GLOB '*[^0-9]' || :start OR text GLOB '*[^0-9]91' || :start
  FROM (SELECT ',' || ${withoutGaps} AS text LIMIT 1)))`;

/** SQL condition: the phone consists of exactly these digits, with or without a 0 or India's country code before them. */
export const IS_PHONE = `(phone LIKE :inOrder AND ${withoutGaps} IN (:digits, '+91' || :digits, '91' || :digits, '0' || :digits))`;

export interface DigitPatterns {
  digits: string | null;
  /**
   * A LIKE pattern for phone numbers that contain the digits in the order in which they were typed. It allows any other
   * characters between the digits. Null matches nothing.
   */
  inOrder: string | null;
  together: string | null;
  /** A GLOB pattern for the beginning of a phone number. Only set after a typed 0, which may be a prefix. */
  start: string | null;
}

/**
 * Returns the SQL patterns that find a phone number. `inOrder` allows other characters between the typed digits, `together`
 * doesn't. Both are null if the search text can't be a phone number.
 */
export function digitPatterns(search: string): DigitPatterns {
  const digits = phoneSearchDigits(search);
  const searched = readPhoneSearch(search);
  if (!digits || !searched) return { digits, inOrder: null, together: null, start: null };
  return {
    digits,
    inOrder: `%${[...digits].join('%')}%`,
    together: `%${searched.digits}%`,
    start: searched.start && `${searched.start}*`,
  };
}
