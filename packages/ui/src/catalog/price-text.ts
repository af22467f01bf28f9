// Converts prices for the forms of the catalog: rupees with two decimals, without thousands separators.
import { parseRupees } from '../words/money-text.ts';

/** Converts a price in paise to a text in rupees: 42050 becomes "420.50". Returns an empty text for no price. */
export const rupeesOf = (paise: number | null): string => (paise === null ? '' : (paise / 100).toFixed(2));

export const priceText = (paise: number): string => `₹${rupeesOf(paise)}`;

const PLAIN = /^\d{1,9}(\.\d{1,2})?$/;

/** Returns the typed price in paise, null for an empty text, or undefined if the text isn't a valid price. */
export function paiseOf(text: string): number | null | undefined {
  const typed = text.trim();
  if (typed === '') return null;
  return PLAIN.test(typed) ? (parseRupees(typed) ?? undefined) : undefined;
}
