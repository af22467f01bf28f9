// Calculates an invoice's amounts: what was paid, what was refunded, and what is still due. They aren't stored, but follow from
// the invoice and its money records.
import type { DiscountStatus } from '@orvane/contracts';
import type { DiscountDecision, Totals } from './totals.ts';

export type MoneyEvent =
  | { type: 'PatientPaymentTaken'; amountPaise: number }
  | { type: 'PatientRefundGiven'; amountPaise: number }
  | { type: 'PatientInvoiceCancelled' }
  | { type: 'PatientInvoiceDiscountDecided'; decision: DiscountDecision };

export interface InvoiceForMoneyState {
  /** The totals saved when the invoice was created. The discount is already subtracted from `totalPaise`. */
  totals: Totals;
  /** What the invoice's total would be without its discount, with the same items, service charge and tax rate. */
  withoutDiscountTotalPaise: number;
  discountStatus: DiscountStatus;
  /** Whether the client pays the invoice, so that no money is taken from the patient. */
  clientPays: boolean;
}

export interface PatientInvoiceMoneyState {
  discountStatus: DiscountStatus | DiscountDecision;
  /** The invoice's current total. The `totalPaise` saved in the invoice itself never changes. */
  totalPaise: number;
  paidPaise: number;
  refundedPaise: number;
  /** What the patient still owes, which is also the highest payment allowed. */
  balanceDuePaise: number;
  /**
   * What the patient still owes. A discount that awaits approval isn't subtracted yet. Users are warned of this balance before
   * reports are given out.
   */
  balanceForReleasePaise: number;
  refundDuePaise: number;
  cancelled: boolean;
  clientPays: boolean;
}

/**
 * Calculates an invoice's current state. `events` must be sorted by time, because the last decision about the discount applies.
 */
export function patientInvoiceState(invoice: InvoiceForMoneyState, events: readonly MoneyEvent[]): PatientInvoiceMoneyState {
  let paid = 0;
  let refunded = 0;
  let cancelled = false;
  let discountStatus: PatientInvoiceMoneyState['discountStatus'] = invoice.discountStatus;
  for (const event of events) {
    if (event.type === 'PatientPaymentTaken') paid += event.amountPaise;
    else if (event.type === 'PatientRefundGiven') refunded += event.amountPaise;
    else if (event.type === 'PatientInvoiceCancelled') cancelled = true;
    else discountStatus = event.decision;
  }

  const { totals, clientPays } = invoice;
  if (clientPays) {
    return {
      discountStatus,
      totalPaise: totals.totalPaise,
      paidPaise: 0,
      refundedPaise: 0,
      balanceDuePaise: 0,
      balanceForReleasePaise: 0,
      refundDuePaise: 0,
      cancelled,
      clientPays,
    };
  }

  const total = discountStatus === 'refused' ? invoice.withoutDiscountTotalPaise : totals.totalPaise;
  const waitingDiscount = discountStatus === 'pending' ? totals.discountPaise : 0;
  const netPaid = paid - refunded;
  return {
    discountStatus,
    totalPaise: total,
    paidPaise: paid,
    refundedPaise: refunded,
    // A refund doesn't raise what the patient owes. It only lowers the refund due.
    balanceDuePaise: cancelled ? 0 : Math.max(0, total - paid),
    balanceForReleasePaise: cancelled ? 0 : Math.max(0, total + waitingDiscount - paid),
    refundDuePaise: cancelled ? netPaid : Math.max(0, netPaid - total),
    cancelled,
    clientPays,
  };
}
