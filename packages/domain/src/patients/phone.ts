/** Removes invisible characters that set the direction of writing. They come with text copied from chat programs. */
export const removeDirectionSigns = (text: string): string => text.replace(/\p{Bidi_Control}/gu, '');

/**
 * Matches a 0 or India's country code 91 before a mobile number, which has ten digits and starts with 6 to 9. The user may not have
 * typed the whole number yet. 91 only matches before nine or ten digits, because a shorter text may be a number without country code.
 */
const MOBILE_PREFIX = /^0(?=[6-9]\d{3})|^91(?=[6-9]\d{8,9}$)/;

/**
 * Returns a phone number's digits, or null for any other text. "+91", and a 0 or 91 before a mobile number, are removed, because
 * most numbers are stored without them.
 */
export function phoneSearchDigits(text: string): string | null {
  const digits = removeDirectionSigns(text)
    .replace(/[\s-]/g, '')
    .replace(/^\+91(?=\d)/, '');
  return /^\d+$/.test(digits) ? digits.replace(MOBILE_PREFIX, '') : null;
}

/** The digits for which phone numbers are searched. */
export interface PhoneSearch {
  /** A phone number matches if it contains these digits. */
  digits: string;
  /** A phone number also matches if it starts with these digits, with or without India's country code. Null if there are none. */
  start: string | null;
}

/**
 * Returns the digits to search for, or null if the text isn't a phone number. A 0 before a part of a mobile number may belong to
 * the number, or be a prefix. So "093042" finds "98760 93042", and also "93042 98765". But "09304" doesn't find the second
 * number, because people search by the last five digits, and many numbers start with the same four.
 */
export function readPhoneSearch(typed: string): PhoneSearch | null {
  const digits = phoneSearchDigits(typed);
  if (digits === null) return null;
  const isPartAfterZero = digits.length < 10 && typed.replace(/\D/g, '') === `0${digits}`;
  if (!isPartAfterZero) return { digits, start: null };
  const mayBePrefix = digits.length > 4 || /^\D*0[\s-]/.test(typed);
  return { digits: `0${digits}`, start: mayBePrefix ? digits : null };
}

/** Whether the phone number contains the digits. Spaces and other signs between the digits are ignored. */
export function phoneMatches({ digits, start }: PhoneSearch, phone: string): boolean {
  if (phone.replace(/\D/g, '').includes(digits)) return true;
  // A number can also start after another one, as in "0484 222, 98470 12345".
  return start !== null && new RegExp(`(?<!\\d)(?:91)?${start}`).test(removeDirectionSigns(phone).replace(/[\s-]/g, ''));
}

/** Whether the phone number contains the typed digits. */
export function isPartOfPhone(typed: string, phone: string | null): boolean {
  const search = readPhoneSearch(typed);
  return search !== null && phoneMatches(search, phone ?? '');
}
