import {
  byInstant,
  type InvoiceForMoneyState,
  type MoneyEvent,
  type PatientInvoiceMoneyState,
  patientInvoiceState,
  patientInvoiceTotals,
} from '@orvane/domain';
import type { MoneyRecord, StoredPatientInvoice } from '../store/index.ts';

/** The fields of an invoice from which its balance is calculated. */
export type InvoiceFigures = Pick<
  StoredPatientInvoice,
  | 'grossPaise'
  | 'discountPaise'
  | 'taxPaise'
  | 'totalPaise'
  | 'items'
  | 'serviceChargePaise'
  | 'taxRateBp'
  | 'discountStatus'
  | 'clientPays'
>;

/** Prepares a stored invoice for the calculation of its balance. */
export function patientInvoiceRecord(patientInvoice: InvoiceFigures): InvoiceForMoneyState {
  const { grossPaise, discountPaise, taxPaise, totalPaise, serviceChargePaise, taxRateBp } = patientInvoice;
  const withoutDiscount = patientInvoiceTotals({
    itemPrices: patientInvoice.items.map(item => item.pricePaise),
    discount: null,
    serviceChargePaise,
    taxRateBp,
  });
  return {
    totals: { grossPaise, discountPaise, taxPaise, totalPaise },
    withoutDiscountTotalPaise: withoutDiscount.totalPaise,
    discountStatus: patientInvoice.discountStatus,
    clientPays: patientInvoice.clientPays,
  };
}

/** Converts a stored money record to a `MoneyEvent`, from which an invoice's balance is calculated. */
export function patientInvoiceEvent(record: MoneyRecord): MoneyEvent {
  switch (record.type) {
    case 'PatientPaymentTaken':
    case 'PatientRefundGiven':
      return { type: record.type, amountPaise: record.amountPaise };
    case 'PatientInvoiceCancelled':
      return { type: record.type };
    case 'PatientInvoiceDiscountDecided':
      return { type: record.type, decision: record.decision };
  }
}

/**
 * An invoice's total, balance and discount status. They are calculated from all money records on this computer, including those
 * that weren't sent to the server yet.
 */
export function stateOf(patientInvoice: InvoiceFigures, records: readonly MoneyRecord[]): PatientInvoiceMoneyState {
  // Sorts the records, because only the last discount decision applies. Don't compare the times as text: the server may write
  // them with an offset.
  const oldestFirst = records.toSorted(byInstant(({ occurredAt }) => occurredAt));
  return patientInvoiceState(patientInvoiceRecord(patientInvoice), oldestFirst.map(patientInvoiceEvent));
}

export function hasBalanceDue(patientInvoice: InvoiceFigures, records: readonly MoneyRecord[]): boolean {
  return stateOf(patientInvoice, records).balanceDuePaise > 0;
}
