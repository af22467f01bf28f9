/** Removes invisible characters that set the direction of writing. They come with text copied from chat programs. */
export const removeDirectionSigns = (text: string): string => text.replace(/\p{Bidi_Control}/gu, '');

/** Returns a phone number's digits, or null for any other text. "+91" is removed, because most numbers are stored without it. */
export function phoneSearchDigits(text: string): string | null {
  const digits = removeDirectionSigns(text)
    .replace(/[\s-]/g, '')
    .replace(/^\+91(?=\d)/, '');
  return /^\d+$/.test(digits) ? digits : null;
}

/** Whether the phone number contains the typed digits. Spaces and other signs between the digits are ignored. */
export function isPartOfPhone(typed: string, phone: string | null): boolean {
  const digits = phoneSearchDigits(typed);
  return digits !== null && (phone ?? '').replace(/\D/g, '').includes(digits);
}
