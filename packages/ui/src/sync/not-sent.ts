// Describes the changes that the server refused, with one line for each.
import type { ConflictItem } from '@orvane/application';
import { ownValue } from '@orvane/domain';
import { formatRupees } from '../words/money-text.ts';
import { serverRefusal } from './server-refusals.ts';

/** Used instead of an invoice number if the invoice isn't stored on this computer. */
export const NOT_HERE = 'an invoice not on this computer';

type Names = Readonly<Record<string, string>>;

/** The beginnings of messages about refused changes. The invoice's number follows. */
export const INVOICING: Names = {
  'patient-invoice': 'Invoice',
  'patient-payment': 'Payment on',
  'patient-refund': 'Refund on',
  'patient-invoice-cancellation': 'Cancellation of',
  'patient-invoice-discount-decision': 'Discount decision on',
};

/**
 * Names of changes to lab tests and reports. A message about a refused change begins with this name, followed by the invoice's
 * number.
 */
export const LAB: Names = {
  LabTestSampleCollected: 'Collection',
  LabTestSampleRejected: 'Sample rejection',
  LabTestSampleCollectionUndone: 'Undoing a collection',
  LabTestResultsSaved: 'Results saved',
  LabTestSubmitted: 'Submission',
  LabTestSentBack: 'Sending back',
  LabTestReleased: 'Release',
  LabTestRevised: 'Revision',
  LabTestMarkedNotDone: 'Marking not done',
  LabTestReopened: 'Reopening',
  LabTestSloBreachReasonAdded: 'Reason for a delay',
  LabTestClaimed: 'Claiming a test',
  'patient-order': 'Lab order',
  'patient-invoice-handover': 'Report handover',
};

export const FINANCE: Names = {
  'voucher-entry': 'Voucher entry',
  'voucher-entry-void': 'Void of a voucher entry',
  'vendor-entry': 'Vendor entry',
  'vendor-entry-void': 'Void of a vendor entry',
  'cash-drawer-count': 'Cash count',
  'cash-drawer-removal': 'Cash removal',
};

/** Reasons why a change is waiting for another one. */
export const HELD: Names = {
  HELD_BY_UNIT: 'held with the rest of its save',
  HELD_BY_REFUSED: 'held behind a change that was turned away',
};

export const why = (code: string | null): string =>
  (code !== null && ownValue(HELD, code)) || `turned away: ${serverRefusal(code)}`;

/** Returns one line for each refused change, in the given order. Changes to patients are left out. */
export const notSentLines = (items: readonly ConflictItem[]): string[] => items.map(lineOf).filter(line => line !== null);

/** Describes a refused change. Returns null for changes to patients, which are resolved on the Flags page. */
export function lineOf(item: ConflictItem): string | null {
  if ('invoicing' in item) {
    const { refused, patientInvoiceNumber, reasonCode } = item.invoicing;
    const record = ownValue(INVOICING, refused) ?? 'Invoicing record on';
    return `${record} ${patientInvoiceNumber ?? NOT_HERE} — ${why(reasonCode)}`;
  }
  if ('lab' in item) {
    const { refused, patientInvoiceNumber, reasonCode } = item.lab;
    return `${ownValue(LAB, refused) ?? 'Lab record'} on ${patientInvoiceNumber ?? NOT_HERE} — ${why(reasonCode)}`;
  }
  if ('finance' in item) {
    const { refused, amountPaise, labBusinessDay, reasonCode } = item.finance;
    const amount = amountPaise === null ? '' : ` ${formatRupees(amountPaise)}`;
    const day = labBusinessDay === null ? '' : `, ${labBusinessDay}`;
    return `${ownValue(FINANCE, refused) ?? 'Finance record'}${amount}${day} — ${why(reasonCode)}`;
  }
  if ('flag' in item) return `${item.flag.label} — ${why(item.flag.reasonCode)}`;
  return null;
}
