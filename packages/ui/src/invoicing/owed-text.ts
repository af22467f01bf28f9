// What a client owes the lab, or the lab a vendor; below zero it is paid ahead.
import { formatRupees } from '../words/money-text.ts';

const owedOr = (nothing: string) => (paise: number) => {
  if (paise === 0) return nothing;
  return paise < 0 ? `Advance ${formatRupees(-paise)}` : formatRupees(paise);
};

export const owedText = owedOr('Nothing owed');
/** On a card, under a label of its own. */
export const owed = owedOr('Nothing');
/** At the end of a list's row. */
export const owedAside = owedOr(formatRupees(0));
