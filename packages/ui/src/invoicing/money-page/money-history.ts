// The history of an invoice's money as text, oldest entry first, each with its time and the staff member.
import type { PatientInvoiceView } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { formatRupees } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import { modeName } from '../payment-modes.ts';
import { staffName } from './invoice-people.ts';

type Modes = Pick<InvoicingSetup, 'paymentModes'>;

/**
 * A record type added without a case here leaves a path with no return, which strict TypeScript
 * rejects because the result must be a string. A cash payment of 25000 paise reads "Payment ₹250 ·
 * Cash". A refund and a cancellation also carry their reason, while a discount decision shows no
 * amount.
 */
export function recordLine(record: PatientInvoiceView['records'][number], setup: Modes): string {
  switch (record.type) {
    case 'PatientPaymentTaken':
      return `Payment ${formatRupees(record.amountPaise)} · ${modeName(setup, record.modeCode)}`;
    case 'PatientRefundGiven':
      return `Refund ${formatRupees(record.amountPaise)} · ${modeName(setup, record.modeCode)} · ${record.reason}`;
    case 'PatientInvoiceCancelled':
      return `Cancelled · ${record.reason}`;
    case 'PatientInvoiceDiscountDecided':
      return record.decision === 'approved' ? 'Discount approved' : 'Discount refused';
  }
}

export type HistoryLine = { id: string; when: string; what: string; by: string };

export function historyOf(view: PatientInvoiceView, setup: Modes, timeZone: string): HistoryLine[] {
  const { patientInvoice: invoice, records } = view;
  const line = (id: string, at: string, what: string, staffId: string) => ({
    id,
    when: formatWhen(at, timeZone),
    what,
    by: staffName(view, staffId),
  });
  // The records keep the order they have in the view, as nothing is sorted here. The id "made"
  // becomes a row key beside the record ids, so it must not equal one of them.
  return [
    line('made', invoice.placedAt, `Invoice made · ${formatRupees(invoice.totalPaise)}`, invoice.staffId),
    ...records.map(record => line(record.id, record.occurredAt, recordLine(record, setup), record.staffId)),
  ];
}
