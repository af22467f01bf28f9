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

// A stored record is the payload of its change entry with what the entry's own fields say: who made it, where and when.

/** Who made a record and on which lab computer. */
export interface MadeBy {
  id: string;
  labId: string;
  labComputerId: string;
  staffId: string;
}

/** A placed invoice, never changed once stored; its money state is worked out from it and its money records. */
export type StoredPatientInvoice = PatientInvoicePlaced & MadeBy & { placedAt: string };

interface MoneyRecordBase {
  id: string;
  staffId: string;
  /** Null for a discount decision, which the lab's server makes. */
  labComputerId: string | null;
  occurredAt: string;
}

export type PatientPaymentRecord = MoneyRecordBase & PatientPaymentTaken & { type: 'PatientPaymentTaken' };
export type PatientRefundRecord = MoneyRecordBase & PatientRefundGiven & { type: 'PatientRefundGiven' };
export type CancellationRecord = MoneyRecordBase & PatientInvoiceCancelled & { type: 'PatientInvoiceCancelled' };
export type DiscountDecisionRecord = MoneyRecordBase & PatientInvoiceDiscountDecided & { type: 'PatientInvoiceDiscountDecided' };

/** What moved an invoice's money after it was placed. */
export type MoneyRecord = PatientPaymentRecord | PatientRefundRecord | CancellationRecord | DiscountDecisionRecord;

/** A lab order with the frozen copy of each of its tests. */
export type LabOrder = PatientOrderOpened & MadeBy & { openedAt: string };

export type OrderTest = PatientOrderTest;

/** A report or invoice given to the patient. */
export type StoredPatientInvoiceHandover = PatientInvoiceHandover & { id: string; staffId: string; occurredAt: string };

/** Who made a finance record, where, and the instant it was recorded. */
export type FinanceMade = MadeBy & { at: string };

export type StoredVoucherEntry = VoucherEntryRecorded & FinanceMade;
export type StoredCashDrawerCount = CashDrawerCounted & FinanceMade;
export type StoredCashDrawerRemoval = CashDrawerCashRemoved & FinanceMade;
export type StoredVendorEntry = FinanceMade &
  (({ type: 'vendor-invoice' } & VendorInvoiceReceived) | ({ type: 'vendor-opening-balance' } & VendorOpeningBalanceSet));

/** What a void can take back: an expense or income entry, or a vendor's charge or opening balance. */
export type VoidTargetKind = 'voucher-entry' | 'vendor-entry';

export interface FinanceVoid extends FinanceMade {
  target: VoidTargetKind;
  targetId: string;
  reason: string;
  labBusinessDay: string;
}
