// The checks that a payment, a refund or a cancellation must pass before it is recorded.
import { DomainError } from '../error.ts';
import { isPositivePaise } from '../finance/money-records.ts';
import type { PatientInvoiceMoneyState } from './money-state.ts';

export function checkAmount(amountPaise: number): void {
  if (!isPositivePaise(amountPaise)) {
    throw new DomainError('INVALID_AMOUNT', 'The amount must be a positive whole number of paise.');
  }
}

export function checkNotCancelled({ cancelled }: Pick<PatientInvoiceMoneyState, 'cancelled'>): void {
  if (cancelled) throw new DomainError('PATIENT_INVOICE_CANCELLED', 'This invoice is cancelled.');
}

export function checkPatientPayment(state: PatientInvoiceMoneyState, amountPaise: number): void {
  checkAmount(amountPaise);
  checkNotCancelled(state);
  if (state.clientPays) {
    throw new DomainError('CLIENT_PAYS', 'The client pays this invoice; nothing is taken at the counter.');
  }
  if (amountPaise > state.balanceDuePaise) {
    throw new DomainError('PATIENT_PAYMENT_EXCEEDS_BALANCE', 'The payment is more than the balance due.');
  }
}

/**
 * Throws if a refund isn't allowed. A cancelled invoice may be refunded, to return the patient's money. `limitPaise` applies to
 * each single refund; null means no limit.
 */
export function checkPatientRefund(state: PatientInvoiceMoneyState, amountPaise: number, limitPaise: number | null): void {
  checkAmount(amountPaise);
  if (state.clientPays) throw new DomainError('CLIENT_PAYS', 'There are no refunds on a client-pays invoice.');
  if (amountPaise > state.paidPaise - state.refundedPaise) {
    throw new DomainError('PATIENT_REFUND_EXCEEDS_PAID', 'The refund is more than has been paid, less earlier refunds.');
  }
  if (limitPaise !== null && amountPaise > limitPaise) {
    throw new DomainError('PATIENT_REFUND_OVER_LIMIT', 'The refund is above your limit.');
  }
}

export function requireRefundReason(reason: string): void {
  if (reason.trim() === '') throw new DomainError('REASON_REQUIRED', 'A reason is required for a refund.');
}

export function checkCancel(state: PatientInvoiceMoneyState, reason: string): void {
  if (state.cancelled) throw new DomainError('ALREADY_CANCELLED', 'This invoice is already cancelled.');
  if (reason.trim() === '') throw new DomainError('REASON_REQUIRED', 'A reason is required to cancel an invoice.');
}
