import type {
  CashDrawerCashRemoved,
  CashDrawerCounted,
  PatientInvoiceCancelled,
  PatientInvoiceDiscountDecided,
  PatientInvoiceHandover,
  PatientInvoicePlaced,
  PatientOrderOpened,
  PatientOrderTest,
  PatientPaymentTaken,
  PatientRefundGiven,
  VendorInvoiceReceived,
  VendorOpeningBalanceSet,
  VoucherEntryRecorded,
} from '@orvane/contracts';

// The types of stored records. Each combines the data of an event, such as `PatientInvoicePlaced`, with the user and the time.

/** Says who made a record, and at which lab and computer. `id` is the id of the record. */
export interface MadeBy {
  id: string;
  labId: string;
  labComputerId: string;
  staffId: string;
}

/** A placed invoice, which is never changed. Its balance is calculated from the invoice and its money records. */
export type StoredPatientInvoice = PatientInvoicePlaced & MadeBy & { placedAt: string };

interface MoneyRecordBase {
  id: string;
  staffId: string;
  /**
   * The computer on which the record was made. Null for discount decisions, which the lab's server creates, and for records that
   * the server sent without the computer's id.
   */
  labComputerId: string | null;
  occurredAt: string;
}

export type PatientPaymentRecord = MoneyRecordBase & PatientPaymentTaken & { type: 'PatientPaymentTaken' };
export type PatientRefundRecord = MoneyRecordBase & PatientRefundGiven & { type: 'PatientRefundGiven' };
export type CancellationRecord = MoneyRecordBase & PatientInvoiceCancelled & { type: 'PatientInvoiceCancelled' };
export type DiscountDecisionRecord = MoneyRecordBase & PatientInvoiceDiscountDecided & { type: 'PatientInvoiceDiscountDecided' };

export type MoneyRecord = PatientPaymentRecord | PatientRefundRecord | CancellationRecord | DiscountDecisionRecord;

/** A lab order with a copy of each of its tests. Later changes of the catalog don't affect the copies. */
export type LabOrder = PatientOrderOpened & MadeBy & { openedAt: string };

export type OrderTest = PatientOrderTest;

/** Says when a report or invoice was given to the patient, and by whom. */
export type StoredPatientInvoiceHandover = PatientInvoiceHandover & { id: string; staffId: string; occurredAt: string };

/** The user and computer that made a finance record, and the time at which it was recorded. */
export type FinanceMade = MadeBy & { at: string };

export type StoredVoucherEntry = VoucherEntryRecorded & FinanceMade;
export type StoredCashDrawerCount = CashDrawerCounted & FinanceMade;
export type StoredCashDrawerRemoval = CashDrawerCashRemoved & FinanceMade;
export type StoredVendorEntry = FinanceMade &
  (({ type: 'vendor-invoice' } & VendorInvoiceReceived) | ({ type: 'vendor-opening-balance' } & VendorOpeningBalanceSet));

/** The kinds of record that can be voided: an expense or income, or an entry in a vendor's account. */
export type VoidTargetKind = 'voucher-entry' | 'vendor-entry';

export interface FinanceVoid extends FinanceMade {
  target: VoidTargetKind;
  targetId: string;
  reason: string;
  labBusinessDay: string;
}
