// Prices as the catalog's forms type and write them: rupees with two decimals, never grouped.
import { parseRupees } from '../words/money-text.ts';

/** As in 420.50; blank for no price. */
export const rupeesOf = (paise: number | null): string => (paise === null ? '' : (paise / 100).toFixed(2));

/** As in ₹420.50. */
export const priceText = (paise: number): string => `₹${rupeesOf(paise)}`;

const PLAIN = /^\d{1,9}(\.\d{1,2})?$/;

/** Null for a blank text, undefined for one that is no price. */
export function paiseOf(text: string): number | null | undefined {
  const typed = text.trim();
  if (typed === '') return null;
  return PLAIN.test(typed) ? (parseRupees(typed) ?? undefined) : undefined;
}
