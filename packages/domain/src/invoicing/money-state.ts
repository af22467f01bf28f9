// Where an invoice's money stands. Nothing of this is stored: it follows from the invoice and its money records.
import type { DiscountStatus } from '@orvane/contracts';
import type { DiscountDecision, Totals } from './totals.ts';

export type MoneyEvent =
  | { type: 'PatientPaymentTaken'; amountPaise: number }
  | { type: 'PatientRefundGiven'; amountPaise: number }
  | { type: 'PatientInvoiceCancelled' }
  | { type: 'PatientInvoiceDiscountDecided'; decision: DiscountDecision };

export interface InvoiceForMoneyState {
  /** As saved at placing, the discount included. */
  totals: Totals;
  /** The total of the same items, service charge and tax rate with no discount. */
  withoutDiscountTotalPaise: number;
  discountStatus: DiscountStatus;
  /** The client pays the invoice: nothing is taken at the counter. */
  clientPays: boolean;
}

export interface PatientInvoiceMoneyState {
  discountStatus: DiscountStatus | DiscountDecision;
  /** What the invoice is for today; its own `totalPaise` stays as it was placed. */
  totalPaise: number;
  paidPaise: number;
  refundedPaise: number;
  /** What the patient still owes, and the most a payment may be. */
  balanceDuePaise: number;
  /** What the patient would owe if a waiting discount were not given: reports that go out warn of it. */
  balanceForReleasePaise: number;
  /** What is to be handed back to the patient. */
  refundDuePaise: number;
  cancelled: boolean;
  clientPays: boolean;
}

/** Folds an invoice's money records, oldest first: by the instant each happened, then as stored. */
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
    // A refund never makes the patient owe again: only the refund due counts it.
    balanceDuePaise: cancelled ? 0 : Math.max(0, total - paid),
    balanceForReleasePaise: cancelled ? 0 : Math.max(0, total + waitingDiscount - paid),
    refundDuePaise: cancelled ? netPaid : Math.max(0, netPaid - total),
    cancelled,
    clientPays,
  };
}
