// The changes that the server did not take, a line for each.
import type { ConflictItem } from '@orvane/application';
import { ownValue } from '@orvane/domain';
import { serverRefusal } from '../invoicing/invoicing-problems.ts';
import { formatRupees } from '../words/money-text.ts';

/** Stands for the number of an invoice that this computer does not hold. */
export const NOT_HERE = 'an invoice not on this computer';

type Names = Readonly<Record<string, string>>;

/** Money records, as said before their invoice's number. */
export const INVOICING: Names = {
  'patient-invoice': 'Invoice',
  'patient-payment': 'Payment on',
  'patient-refund': 'Refund on',
  'patient-invoice-cancellation': 'Cancellation of',
  'patient-invoice-discount-decision': 'Discount decision on',
};

/** What was done to a lab test, and the lab's other records. */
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

/** Why a change waits on this computer behind another. */
export const HELD: Names = {
  HELD_BY_UNIT: 'held with the rest of its save',
  HELD_BY_REFUSED: 'held behind a change that was turned away',
};

export const why = (code: string | null): string =>
  (code !== null && ownValue(HELD, code)) || `turned away: ${serverRefusal(code)}`;

/** In the order given, which is the order in which the changes were saved. */
export const notSentLines = (items: readonly ConflictItem[]): string[] => items.map(lineOf).filter(line => line !== null);

/** Null for a patient's change, which is settled among the flags. */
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
