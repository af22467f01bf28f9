// What an invoice's money wants next, where the lab shows it: worked out from its records, so that an overpayment shows too.
import type { PatientInvoiceMoneyState } from '@orvane/domain';
import { formatRupees } from '../../words/money-text.ts';
import type { RefusalWords } from '../../words/refusal.ts';

export type MoneyState = Pick<
  PatientInvoiceMoneyState,
  'clientPays' | 'cancelled' | 'balanceDuePaise' | 'refundDuePaise' | 'totalPaise' | 'paidPaise' | 'refundedPaise'
>;

/** Is the patient to pay something? */
export const isOwed = ({ clientPays, cancelled, balanceDuePaise }: MoneyState): boolean =>
  !clientPays && !cancelled && balanceDuePaise > 0;

/** The button to the invoice's money page; it is the main one while money is to change hands. */
export function moneyStep(state: MoneyState): { label: string; isMain: boolean } {
  if (state.refundDuePaise > 0) return { label: `Refund ${formatRupees(state.refundDuePaise)}`, isMain: true };
  if (isOwed(state)) return { label: `Take ${formatRupees(state.balanceDuePaise)}`, isMain: true };
  return { label: 'Open invoice', isMain: false };
}

/** Reading an invoice's money has no refusals of its own. */
export const READING_PROBLEMS: RefusalWords = {};
