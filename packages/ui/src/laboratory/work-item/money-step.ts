// Finds out whether money must be collected or refunded for an invoice. This needs the invoice's payments, because an invoice
// from a list doesn't say whether a refund is due.
import type { PatientInvoiceMoneyState } from '@orvane/domain';
import { formatRupees } from '../../words/money-text.ts';
import type { RefusalWords } from '../../words/refusal.ts';

export type MoneyState = Pick<
  PatientInvoiceMoneyState,
  'clientPays' | 'cancelled' | 'balanceDuePaise' | 'refundDuePaise' | 'totalPaise' | 'paidPaise' | 'refundedPaise'
>;

export const isPatientPaymentDue = ({ clientPays, cancelled, balanceDuePaise }: MoneyState): boolean =>
  !clientPays && !cancelled && balanceDuePaise > 0;

/** Describes the button that opens the invoice's payments. It is the main button while something has to be paid or refunded. */
export function moneyStep(state: MoneyState): { label: string; isMain: boolean } {
  if (state.refundDuePaise > 0) return { label: `Refund ${formatRupees(state.refundDuePaise)}`, isMain: true };
  if (isPatientPaymentDue(state)) return { label: `Take ${formatRupees(state.balanceDuePaise)}`, isMain: true };
  return { label: 'Open invoice', isMain: false };
}

/** Reading an invoice's payments needs no special error messages, only the common ones. */
export const READING_PROBLEMS: RefusalWords = {};
