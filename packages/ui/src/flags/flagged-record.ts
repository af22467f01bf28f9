// Finds the name of a record that has a flag (a warning), and the page that shows the record.
import type { Flag, FlaggedRecord } from '@orvane/application';
import { ownValue } from '@orvane/domain';
import type { OpenTarget } from '../menu/shell-link.ts';
import { formatRupees } from '../words/money-text.ts';

type Names = Readonly<Record<string, string>>;

/**
 * Used by `recordName`, where the kind starts the name, hence the capitals.
 */
const RECORD_KINDS: Names = {
  patient: 'Patient',
  'patient-invoice': 'Invoice',
  'patient-payment': 'Payment',
  'patient-refund': 'Refund',
  'patient-invoice-cancellation': 'Cancellation',
  'patient-invoice-discount-decision': 'Discount decision',
  'patient-invoice-handover': 'Report handover',
  'patient-order': 'Lab order',
  'lab-test-log': 'Lab test record',
  'voucher-entry': 'Voucher entry',
  'voucher-entry-void': 'Voucher entry void',
  'vendor-entry': 'Vendor entry',
  'vendor-entry-void': 'Vendor entry void',
  'cash-drawer-count': 'Cash count',
  'cash-drawer-removal': 'Cash removal',
};

/** The words before an invoice number, for records that belong to an invoice. */
const ON_INVOICE: Names = {
  'patient-payment': 'Payment on',
  'patient-refund': 'Refund on',
  'patient-invoice-cancellation': 'Cancellation of',
  'patient-invoice-discount-decision': 'Discount decision on',
  'patient-order': 'Lab order on',
  'patient-invoice-handover': 'Report handover on',
};

/**
 * Lower case because the words can follow 'Void of'. `entryName` raises the first letter when they
 * stand at the start.
 */
const ENTRY_KIND: Names = {
  expense: 'expense',
  income: 'income',
  'vendor-invoice': 'vendor invoice',
  'vendor-opening-balance': 'vendor opening balance',
};

/** Returns a name for a record that isn't stored on this computer. */
export function recordName(aggregateType: string, aggregateId: string): string {
  // This type gets a fixed name without any part of the id.
  if (aggregateType === 'flag') return 'A flag settlement';
  // The first eight characters of the id help to tell records apart: '0192f3a1-0000-…' becomes
  // 'Invoice 0192f3a1'. An unlisted type is shown as it is.
  return `${ownValue(RECORD_KINDS, aggregateType) ?? aggregateType} ${aggregateId.slice(0, 8)}`;
}

export interface RecordView {
  name: string;
  /** What the record's link opens, or null if this computer can't open the record. */
  target: OpenTarget | null;
}

export function flagRecordView(flag: Flag, record: FlaggedRecord | undefined): RecordView {
  // There is no default case, so under strict type checking a new kind of record without a case
  // here is a compile error, as the function would no longer return on every path.
  switch (record?.kind) {
    case undefined:
      return { name: recordName(flag.aggregateType, flag.aggregateId), target: null };
    case 'patient-invoice': {
      const { patientInvoiceId: id, number } = record;
      // The flag may sit on something that belongs to the invoice, so its own type picks the
      // words: a refund gives 'Refund on R1-081126-1432-007'. Types without an entry, such as the
      // invoice itself, show the number alone.
      const on = ownValue(ON_INVOICE, flag.aggregateType);
      return { name: on ? `${on} ${number}` : number, target: { kind: 'patient-invoice', id, number, tab: 'Invoice' } };
    }
    case 'lab-test': {
      const { testName, number, labTestId, patientInvoiceId } = record;
      return { name: `${testName} on ${number}`, target: { kind: 'test', labTestId, patientInvoiceId } };
    }
    case 'voucher-entry':
      // The entry's lab day goes into the target, which carries no entry id.
      return { name: entryName(record.entryKind, record), target: { kind: 'voucher-entries', day: record.labBusinessDay } };
    case 'vendor-entry':
      return { name: entryName(record.entryType, record), target: { kind: 'vendors' } };
    case 'cash':
      return { name: `Cash ${record.what}, ${record.labBusinessDay}`, target: { kind: 'cash-count' } };
    case 'patient':
      return { name: record.name, target: { kind: 'patient', id: record.patientId, name: record.name } };
  }
}

function entryName(kind: string, { amountPaise, voided }: { amountPaise: number; voided: boolean }): string {
  const words = `${ownValue(ENTRY_KIND, kind) ?? kind} ${formatRupees(amountPaise)}`;
  // A void keeps the words in lower case: 'Void of income ₹1,200.50'. Otherwise the first letter
  // is raised: 'Income ₹1,200.50'.
  return voided ? `Void of ${words}` : words.charAt(0).toUpperCase() + words.slice(1);
}
