import type { CatalogSnapshot, InvoicingSetup, ReportSetup } from '@orvane/contracts';

/**
 * Reads the last synced copy of the lab's setup, such as its tests and prices, in a transaction of its own. Returns null if no
 * readable copy is stored.
 */
export interface SnapshotReader<Snapshot> {
  current(): Promise<Snapshot | null>;
}

/**
 * Reads a synced copy of the lab's setup inside a transaction that is already open. `SnapshotReader` would wait forever there,
 * because it needs a transaction of its own.
 */
export interface SnapshotInTransaction<Snapshot> {
  current(): Snapshot | null;
}

export type CatalogReader = SnapshotReader<CatalogSnapshot>;
export type InvoicingSetupReader = SnapshotReader<InvoicingSetup>;
export type ReportSetupReader = SnapshotReader<ReportSetup>;

/**
 * Returns the lab's time zone, which is stored with the staff list. If it is missing, or this computer doesn't support it,
 * returns "Asia/Kolkata".
 */
export type TimeZoneReader = () => Promise<string>;

/** The limits that the staff list sets for a user's discounts and refunds. */
export interface DirectoryLimits {
  discountLimitBp: number;
  /** The highest amount that the user may give back in a single refund. Null means no limit. */
  refundLimitPaise: number | null;
}
