// Works out the totals, payments and refunds of invoices for financial reports. Both the application and the lab's server use
// this code.
import { byInstant, decidedTotals, type SavedTotals, type Totals } from '@orvane/domain';
import type { CancellationRecord, MoneyRecord, StatementInvoice, StatementPayment, StatementRefund } from '../store/index.ts';

/** An invoice's totals after its last discount decision, and its cancellation, if any. The money records may be in any order. */
export function getInvoiceTotalsAndCancellation(
  invoice: SavedTotals & { clientPays: boolean },
  money: readonly MoneyRecord[],
): Totals & Pick<StatementInvoice, 'cancellation'> {
  const oldestFirst = money.toSorted(byInstant(({ occurredAt }) => occurredAt));
  const decision = oldestFirst.findLast(record => record.type === 'PatientInvoiceDiscountDecided')?.decision ?? null;
  const cancelled = firstCancellation(money);
  return {
    ...decidedTotals(invoice, invoice.clientPays ? null : decision),
    cancellation: cancelled
      ? {
          at: cancelled.occurredAt,
          labBusinessDay: cancelled.labBusinessDay,
          reason: cancelled.reason,
          labComputerId: cancelled.labComputerId ?? '',
        }
      : null,
  };
}

/** Returns an invoice's first cancellation, or null. If two have the same time, the lower id counts. */
export function firstCancellation(money: readonly MoneyRecord[]): CancellationRecord | null {
  const [first = null] = money
    .filter(record => record.type === 'PatientInvoiceCancelled')
    .sort((a, b) => Date.parse(a.occurredAt) - Date.parse(b.occurredAt) || (a.id < b.id ? -1 : 1));
  return first;
}

export function collectionStatementPayments(money: readonly MoneyRecord[]): StatementPayment[] {
  return money
    .filter(record => record.type === 'PatientPaymentTaken')
    .map(({ occurredAt, id, patientInvoiceId, amountPaise, modeCode, labBusinessDay, labComputerId }) => ({
      id,
      patientInvoiceId,
      amountPaise,
      modeCode,
      takenAt: occurredAt,
      labBusinessDay,
      labComputerId: labComputerId ?? '',
    }));
}

export function collectionStatementRefunds(money: readonly MoneyRecord[]): StatementRefund[] {
  return money
    .filter(record => record.type === 'PatientRefundGiven')
    .map(({ occurredAt, id, patientInvoiceId, amountPaise, modeCode, reason, labBusinessDay, labComputerId }) => ({
      id,
      patientInvoiceId,
      amountPaise,
      modeCode,
      reason,
      givenAt: occurredAt,
      labBusinessDay,
      labComputerId: labComputerId ?? '',
    }));
}
