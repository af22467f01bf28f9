import type { ChangeEntry, ChangeUnit, Directory, EarlierResults, IMAGE_TYPES, SyncedEntry } from '@orvane/contracts';
import type { NotedSnapshot } from './aggregates.ts';
import type { RecordRef } from './apply-pulled.ts';

/** A picture that reports are printed with. */
export interface ReportPicture {
  contentType: (typeof IMAGE_TYPES)[number];
  bytes: Uint8Array;
}

/** Entries of the lab's log in their order: a list, or what reads them one by one, as those of a first copy. */
export type LogEntries = Iterable<SyncedEntry> & { readonly length: number };

export interface SyncCounts {
  pending: number;
  conflicts: number;
  refused: number;
}

/** The sync's own bookkeeping on this computer. Each call is one transaction, behind any that is open. */
export interface SyncStore {
  /**
   * Whole units in the order they were made, about `target` entries in all and at least one unit; those named in `except`
   * are left out, and with them whatever touches their records.
   */
  pendingUnits(target: number, except?: ReadonlySet<string>): Promise<ChangeUnit[]>;
  markSent(entryId: string): Promise<void>;
  /** Holds back what depends on the refused change. A patient is wanted as the log has them. */
  markRefused(entryId: string, reason: string): Promise<void>;
  /** Takes over the server's state of a patient, when it sent a usable one. */
  recordConflict(entry: ChangeEntry, currentVersion: number, currentState: unknown): Promise<void>;
  removeSentVendorEntries(): Promise<void>;

  /** The position in the lab's log that this computer has reached, as decimal text; "0" when it never pulled. */
  getCursor(): Promise<string>;
  /** Applies a page and moves the cursor, both or neither. */
  applyPulled(entries: readonly SyncedEntry[], nextAfter: string): Promise<void>;
  applyStart(entries: LogEntries, position: string): Promise<void>;
  /** Sees to it that the first lists of a lab just copied here come as quickly as all others. */
  markCopiedHistory(): Promise<void>;
  /** Records on which something happened that is not held here, the first noted first. */
  wantedRecords(limit: number): Promise<RecordRef[]>;
  applyFetched(wanted: RecordRef, entries: readonly SyncedEntry[]): Promise<void>;
  /** Replaces what was held for the patient. */
  saveEarlierResults(patientId: string, results: EarlierResults['results']): Promise<void>;

  saveDirectory(directory: Directory): Promise<void>;
  staleSnapshots(): Promise<ReadonlySet<NotedSnapshot>>;
  /** The revision held and still readable, or null to ask for the snapshot whole. */
  catalogRevision(): Promise<string | null>;
  invoicingRevision(): Promise<number | null>;
  patientInvoiceReportSetupRevision(): Promise<string | null>;
  /** Snapshots are kept as the server sent them, so that a later version finds what this one can't read. */
  saveCatalog(snapshot: { revision: string }): Promise<void>;
  saveInvoicingSetup(snapshot: { revision: number }): Promise<void>;
  saveReportSetup(snapshot: { revision: string }): Promise<void>;
  missingPatientInvoiceReportAssets(): Promise<string[]>;
  savePatientInvoiceReportAsset(id: string, picture: ReportPicture): Promise<void>;

  getLastSyncedAt(): Promise<string | null>;
  /** The latest time seen goes back to the server's where it lies past that, and else forward to the earlier of both clocks. */
  setLastSyncedAt(at: string, byServer: string | null): Promise<void>;
  /** Whether the first copy of the lab was once complete. */
  isSetUp(): Promise<boolean>;
  markSetUp(at: string): Promise<void>;
  counts(): Promise<SyncCounts>;
  /** Changes turned away or held back, by reason; the oldest reason first. */
  turnedAway(): Promise<{ reason: string; count: number }[]>;
}
