/** Signs for the direction of writing, which nobody sees: chats put them around a phone or a name that is copied from them. */
export const withoutDirectionSigns = (text: string): string => text.replace(/\p{Bidi_Control}/gu, '');

/**
 * A phone's digits, whatever gaps stand between them; null for a text that is no phone. India's code in front is left out: most
 * phones are stored without it.
 */
export function phoneDigits(text: string): string | null {
  const digits = withoutDirectionSigns(text)
    .replace(/[\s-]/g, '')
    .replace(/^\+91(?=\d)/, '');
  return /^\d+$/.test(digits) ? digits : null;
}
