// Converts amounts between the text of the finance tables ("1,23,456.78", "500.00 Dr") and the numbers in a workbook.

/** Digits may be grouped in twos or threes, as in "1,23,456.78". A balance ends in "Cr" (credit) or "Dr" (debit). */
const AMOUNT = /^(-?)(\d{1,3}(?:,\d{2,3})*)\.(\d\d)(?: (Cr|Dr))?$/;

export interface Amount {
  /** The amount in rupees. A balance that ends in "Dr" is negative. */
  value: number;
  /** Whether the amount is a balance. The text of a balance ends in "Cr" or "Dr". */
  balance: boolean;
}

export function amountOf(text: string): Amount | undefined {
  const [, minus, rupees = '', paise, side] = AMOUNT.exec(text) ?? [];
  if (!paise) return undefined;
  const total = Number(rupees.replaceAll(',', '') + paise);
  if (!Number.isSafeInteger(total)) return undefined; // a number in a workbook would lose its last digits
  const isNegative = (minus === '-') !== (side === 'Dr');
  return { value: (isNegative ? 0 - total : total) / 100, balance: side !== undefined };
}

/** How many digits of a number in a workbook are exact. Later digits are rounding errors of binary arithmetic. */
const TRUE_DIGITS = 15;

/**
 * Removes the rounding error of a stored number: a price typed as 33.30 is stored as 33.299999999999997. Other numbers stay
 * unchanged.
 */
export function removeRoundingError(text: string): string {
  const [, digits = '', exponent] = /^[+-]?([\d.]+)(e[+-]?\d+)?$/i.exec(text) ?? [];
  const significant = digits.replace('.', '').replace(/^0+/, '').length;
  if (!exponent && !(digits.includes('.') && significant > TRUE_DIGITS)) return text;
  const rounded = String(Number(Number(text).toPrecision(TRUE_DIGITS)));
  return /^[-\d.]+$/.test(rounded) ? rounded : text;
}
