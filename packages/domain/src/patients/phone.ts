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

/** Whether the phone number contains the typed digits. Spaces and other signs between the digits are ignored. */
export function isPartOfPhone(typed: string, phone: string | null): boolean {
  const digits = phoneSearchDigits(typed);
  return digits !== null && (phone ?? '').replace(/\D/g, '').includes(digits);
}
