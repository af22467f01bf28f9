import type { CashDrawerCountRow, CashDrawerRemovalRow, ItemKind, VoucherEntryRecorded } from '@orvane/contracts';
import type { DrawerMove, PaymentOfStatement } from '@orvane/domain';
import type {
  FinanceVoid,
  StoredCashDrawerCount,
  StoredCashDrawerRemoval,
  StoredVendorEntry,
  StoredVoucherEntry,
  VoidTargetKind,
} from './records.ts';

/**
 * A count of a cash drawer. If it was read from this computer's database, `countedBy` and `checkedBy` hold staff ids, or the names
 * of people who have left.
 */
export type DrawerCount = CashDrawerCountRow;

/** Cash taken out of a drawer. `removedBy` is a staff id, or the name of a person who has left. */
export type DrawerRemoval = CashDrawerRemovalRow;

/**
 * A movement of cash in the drawer of a front-desk computer. The fields `late` and `reversal` are missing, since only the lab's
 * server can fill them.
 */
export type DrawerEvent = Omit<DrawerMove, 'late' | 'reversal'>;

/** An expense or income entry, as read from the store. */
export interface VoucherEntry extends VoucherEntryRecorded {
  id: string;
  recordedAt: string;
  labComputerId: string;
  /** The category's name. Empty if the category is missing in this computer's setup. */
  categoryName: string;
  /** Null if the entry wasn't voided. If two computers voided the entry, only the earlier reason and time are returned. */
  void: { reason: string; at: string } | null;
}

/** The details of a record that are checked before it is voided or corrected. */
export interface VoidTarget {
  labComputerId: string;
  /** When the record was made. */
  at: string;
  /** True if the money went through the cash drawer at the computer on which the record was made. */
  drawer: boolean;
  /** True if the record is a vendor's opening balance. */
  opening: boolean;
  /** The vendor to whom an expense was paid. Null if the expense has no vendor, or if the record isn't an expense. */
  vendorId: string | null;
}

/** An invoice as used in financial reports. The discount is already subtracted from `totalPaise`, unless it was refused. */
export interface StatementInvoice {
  id: string;
  number: string;
  labBusinessDay: string;
  placedAt: string;
  labComputerId: string;
  staffName: string;
  patientName: string;
  patientInvoiceChannelId: string;
  patientInvoiceChannelName: string;
  clientId: string | null;
  /**
   * The name of the client who sent the patient, or null if there is no client. Empty if the client is missing in this computer's
   * setup.
   */
  clientName: string | null;
  patientInvoiceDoctorName: string | null;
  tags: string[];
  clientPays: boolean;
  serviceChargePaise: number;
  grossPaise: number;
  discountPaise: number;
  taxPaise: number;
  totalPaise: number;
  items: { kind: ItemKind; itemId: string; name: string; pricePaise: number; packageTests: string[] }[];
  /** The first cancellation. If a second computer cancelled the invoice too, that cancellation doesn't count. */
  cancellation: { at: string; labBusinessDay: string; reason: string; labComputerId: string } | null;
}

export interface StatementPayment extends PaymentOfStatement {
  labBusinessDay: string;
}

export interface StatementRefund {
  id: string;
  patientInvoiceId: string;
  amountPaise: number;
  modeCode: string;
  reason: string;
  givenAt: string;
  labBusinessDay: string;
  labComputerId: string;
}

/**
 * The records from which the report "Collection statement" is calculated. It shows the money received and paid out in a period.
 */
export interface StatementRecords {
  patientInvoices: StatementInvoice[];
  patientPayments: StatementPayment[];
  patientRefunds: StatementRefund[];
  entries: VoucherEntry[];
  counts: DrawerCount[];
  removals: DrawerRemoval[];
}

/**
 * The finance records on this computer, including those that weren't sent to the server yet. Records are only added, never
 * changed. The time limits `from`, `to` and `upTo` are inclusive, and `after` is exclusive. If `after` is null, there is no lower
 * limit.
 */
export interface FinanceStore {
  addEntry(entry: StoredVoucherEntry): void;
  addVoid(record: FinanceVoid): void;
  addCount(count: StoredCashDrawerCount): void;
  addRemoval(removal: StoredCashDrawerRemoval): void;
  addVendorEntry(entry: StoredVendorEntry): void;
  /**
   * Old cash records of this computer's own drawer from before this time may have been removed. Null if none were removed, for
   * example because this computer joined the lab later.
   */
  drawerRemovedBefore(labComputerId: string): string | null;
  /** The latest count of the cash drawer. If `before` is given, only counts from before that time are considered. */
  lastCount(labComputerId: string, before?: string): DrawerCount | null;
  countsSince(labComputerId: string, after: string | null, upTo: string): DrawerCount[];
  drawerEventsSince(labComputerId: string, after: string | null, upTo: string): DrawerEvent[];
  /** Old records from before this time may have been removed from this computer. Null if none were removed. */
  removedBefore(): string | null;
  /**
   * Old records of the lab from before this time may be missing on this computer, because they were removed or because the first
   * sync left them out. Null if none are missing.
   */
  missingBefore(): string | null;
  entriesForDay(labBusinessDay: string): VoucherEntry[];
  localStatementRecords(labComputerId: string, from: string, to: string): StatementRecords;
  localLabStatementRecords(from: string, to: string): StatementRecords;
  voidTarget(target: VoidTargetKind, id: string): VoidTarget | null;
  voidOf(target: VoidTargetKind, id: string): FinanceVoid | null;
}
