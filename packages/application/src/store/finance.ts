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

/** A count as read back; on a computer `countedBy` and `checkedBy` are staff ids, never names. */
export type DrawerCount = CashDrawerCountRow;

/** Cash taken out, as read back; `removedBy` is a staff id. */
export type DrawerRemoval = CashDrawerRemovalRow;

/** What moved a counter's drawer; only the lab's server tells of late moves and reversals. */
export type DrawerEvent = Omit<DrawerMove, 'late' | 'reversal'>;

/** An expense or income entry as read back. */
export interface VoucherEntry extends VoucherEntryRecorded {
  id: string;
  recordedAt: string;
  labComputerId: string;
  /** Empty when the held setup lacks the category. */
  categoryName: string;
  /** The void that counts, when two people voided the entry on two computers. */
  void: { reason: string; at: string } | null;
}

/** What a void has to know of the record it takes back. */
export interface VoidTarget {
  labComputerId: string;
  /** When the record was made. */
  at: string;
  /** The money went through that computer's drawer. */
  drawer: boolean;
  /** The record is a vendor's opening balance. */
  opening: boolean;
  /** The vendor an expense was paid to; null for a vendor's own entry. */
  vendorId: string | null;
}

/** An invoice as every report reads it, its totals as its discount was decided. */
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
  /** Null without a client; empty when the held setup lacks the client. */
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
  /** The first cancellation; a second one, made on another computer, moves no statement. */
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

/** What a collection statement is made from. */
export interface StatementRecords {
  patientInvoices: StatementInvoice[];
  patientPayments: StatementPayment[];
  patientRefunds: StatementRefund[];
  entries: VoucherEntry[];
  counts: DrawerCount[];
  removals: DrawerRemoval[];
}

/**
 * The office's records held on this computer, add-only, sent or not. A window of instants runs from strictly after
 * `after` (from the beginning when null) up to and including `upTo`; a range includes both its ends.
 */
export interface FinanceStore {
  addEntry(entry: StoredVoucherEntry): void;
  addVoid(record: FinanceVoid): void;
  addCount(count: StoredCashDrawerCount): void;
  addRemoval(removal: StoredCashDrawerRemoval): void;
  addVendorEntry(entry: StoredVendorEntry): void;
  /** The latest count, or the latest strictly before `before`. */
  lastCount(labComputerId: string, before?: string): DrawerCount | null;
  countsSince(labComputerId: string, after: string | null, upTo: string): DrawerCount[];
  drawerEventsSince(labComputerId: string, after: string | null, upTo: string): DrawerEvent[];
  /** Closed work from before this instant has left this computer; null while all of it is held. */
  removedBefore(): string | null;
  entriesForDay(labBusinessDay: string): VoucherEntry[];
  localStatementRecords(labComputerId: string, from: string, to: string): StatementRecords;
  localLabStatementRecords(from: string, to: string): StatementRecords;
  voidTarget(target: VoidTargetKind, id: string): VoidTarget | null;
  voidOf(target: VoidTargetKind, id: string): FinanceVoid | null;
}
