// A phone is stored as it was typed, and looked for with other gaps between its digits, or with none.
import { withoutCountryCode } from '@orvane/domain';

const GAPS = '- \t\u00A0\u2009\u202F';

const withoutGaps = [...GAPS].reduce((text, gap) => `replace(${text}, char(${gap.codePointAt(0)}), '')`, 'phone');

/** For a WHERE over `phone`, with the patterns below. The quick look at the digits in their order spares most phones the other. */
export const PHONE_HAS_DIGITS = `(phone LIKE :inOrder AND ${withoutGaps} LIKE :together)`;

export interface DigitPatterns {
  /** Null finds nothing. */
  inOrder: string | null;
  together: string | null;
}

/** What a search looks for among phones, if it is made of digits and gaps alone. */
export function digitPatterns(search: string): DigitPatterns {
  const typed = withoutCountryCode(search);
  const digits = /^[\d\s-]*\d[\d\s-]*$/.test(typed) ? typed.replace(/\D/g, '') : '';
  return digits ? { inOrder: `%${[...digits].join('%')}%`, together: `%${digits}%` } : { inOrder: null, together: null };
}
