// Formats what a client owes the lab, or the lab owes a vendor. Negative amounts are advances.
import { formatRupees } from '../words/money-text.ts';

const owedOr = (nothing: string) => (paise: number) => {
  if (paise === 0) return nothing;
  return paise < 0 ? `Advance ${formatRupees(-paise)}` : formatRupees(paise);
};

export const owedText = owedOr('Nothing owed');
/**
 * Formats a balance for `ClientCard` and `VendorCard`. Zero is shown as "Nothing", not "Nothing owed", because the label beside
 * it already says "owes".
 */
export const owed = owedOr('Nothing');
/** Formats a balance for the end of a row in a list. A balance of zero is shown as "₹0". */
export const owedAside = owedOr(formatRupees(0));
