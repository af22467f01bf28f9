import type { CatalogSnapshot, InvoicingSetup, ReportSetup } from '@orvane/contracts';

/** Reads a snapshot as last synced, as a run of its own on the queue; null when none is held or it does not read. */
export interface SnapshotReader<Snapshot> {
  current(): Promise<Snapshot | null>;
}

/** Reads a snapshot inside a transaction already open, where a queued reader would wait for ever. */
export interface SnapshotInTransaction<Snapshot> {
  current(): Snapshot | null;
}

export type CatalogReader = SnapshotReader<CatalogSnapshot>;
export type InvoicingSetupReader = SnapshotReader<InvoicingSetup>;
export type ReportSetupReader = SnapshotReader<ReportSetup>;

/** The lab's time zone as the held staff list names it, else "Asia/Kolkata". */
export type TimeZoneReader = () => Promise<string>;

/** What the held staff list lets a person give away. */
export interface DirectoryLimits {
  discountLimitBp: number;
  /** The most a person may refund at once; null for no limit. */
  refundLimitPaise: number | null;
}
