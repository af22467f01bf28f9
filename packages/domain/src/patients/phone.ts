/** Removes invisible characters that set the direction of writing. They come with text copied from chat programs. */
export const removeDirectionSigns = (text: string): string => text.replace(/\p{Bidi_Control}/gu, '');

/**
 * The digits of a phone number, without spaces and hyphens; null if the text isn't a phone number. India's country code is
 * removed, since most phones are stored without it.
 */
export function phoneSearchDigits(text: string): string | null {
  const digits = removeDirectionSigns(text)
    .replace(/[\s-]/g, '')
    .replace(/^\+91(?=\d)/, '');
  return /^\d+$/.test(digits) ? digits : null;
}
