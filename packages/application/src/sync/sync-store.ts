import type { ChangeEntry, ChangeUnit, Directory, EarlierResults, IMAGE_TYPES, SyncedEntry } from '@orvane/contracts';
import type { NotedSnapshot } from './aggregates.ts';
import type { RecordRef } from './apply-pulled.ts';

export interface ReportPicture {
  contentType: (typeof IMAGE_TYPES)[number];
  bytes: Uint8Array;
}

/**
 * Entries of the server's log of changes, in order. When a new computer downloads the whole log, they are read one by one, to
 * save memory.
 */
export type LogEntries = Iterable<SyncedEntry> & { readonly length: number };

export interface SyncCounts {
  pending: number;
  conflicts: number;
  refused: number;
}

/**
 * What the sync reads and writes on this computer. Each call waits until open transactions have ended, and then runs in its own
 * transaction. Only `markClosedInvoices` uses several transactions.
 */
export interface SyncStore {
  /**
   * The oldest pending units (changes saved together), with at most `target` changes in total. The first unit is returned even if
   * it has more changes. Units in `except` are left out, and so are later units that depend on them.
   */
  pendingUnits(target: number, except?: ReadonlySet<string>): Promise<ChangeUnit[]>;
  markSent(entryId: string): Promise<void>;
  /**
   * Marks a change as refused and holds back the changes that depend on it. If it changed a patient, that patient is fetched from
   * the server again.
   */
  markRefused(entryId: string, reason: string): Promise<void>;
  /**
   * Marks the change as in conflict. Also replaces the patient on this computer with `currentState`, the server's version, if the
   * application can read it.
   */
  recordConflict(entry: ChangeEntry, currentVersion: number, currentState: unknown): Promise<void>;
  removeSentVendorEntries(): Promise<void>;

  /** The position up to which this computer has read the server's log of changes, as decimal text. "0" before the first sync. */
  getCursor(): Promise<string>;
  /**
   * Stores changes from the lab's server, together with the position up to which the server's log has been read. If either fails,
   * neither is stored.
   */
  applyPulled(entries: readonly SyncedEntry[], nextAfter: string): Promise<void>;
  applyStart(entries: LogEntries, position: string): Promise<void>;
  /**
   * Marks finished invoices. Without these marks, loading the list of unfinished invoices for the first time would check every
   * invoice and block the application.
   */
  markClosedInvoices(): Promise<void>;
  /**
   * Returns the records to fetch from the server, because they are missing or outdated on this computer. The record that has
   * waited longest comes first.
   */
  wantedRecords(limit: number): Promise<RecordRef[]>;
  applyFetched(wanted: RecordRef, entries: readonly SyncedEntry[]): Promise<void>;
  /**
   * Returns patients of unfinished invoices whose earlier results weren't fetched from the server yet. The patients of the newest
   * invoices come first.
   */
  patientsWithoutEarlierResults(limit: number): Promise<string[]>;
  /** Stores the patient's latest released results from the server, and notes that they were fetched. */
  saveEarlierResults(patientId: string, results: EarlierResults['results']): Promise<void>;

  saveDirectory(directory: Directory): Promise<void>;
  staleSnapshots(): Promise<ReadonlySet<NotedSnapshot>>;
  /**
   * The version of the catalog on this computer. Null if the catalog is missing or unreadable; the server then sends the whole
   * catalog.
   */
  catalogRevision(): Promise<string | null>;
  invoicingRevision(): Promise<number | null>;
  patientInvoiceReportSetupRevision(): Promise<string | null>;
  /**
   * Stores the catalog exactly as the server sent it. A later version of the application may read fields that this version
   * doesn't know.
   */
  saveCatalog(snapshot: { revision: string }): Promise<void>;
  saveInvoicingSetup(snapshot: { revision: number }): Promise<void>;
  saveReportSetup(snapshot: { revision: string }): Promise<void>;
  missingPatientInvoiceReportAssets(): Promise<string[]>;
  savePatientInvoiceReportAsset(id: string, picture: ReportPicture): Promise<void>;

  getLastSyncedAt(): Promise<string | null>;
  /**
   * `at` is this computer's time, and `byServer` the server's. Offline logins use these times to detect a clock that was set
   * back.
   */
  setLastSyncedAt(at: string, byServer: string | null): Promise<void>;
  /**
   * Notes that the server refuses this computer because it was retired. Until a sync succeeds, nothing more can be saved on it.
   */
  noteRetired(): Promise<void>;
  isRetired(): Promise<boolean>;
  /**
   * Whether both the last sync and the last login were so long ago that nobody can log in before the next sync is complete. See
   * `sync-overdue.ts`.
   */
  isOverdue(): Promise<boolean>;
  /** Whether the last complete sync is longer ago than the lab's offline days, or lies in the future. */
  isLastSyncOld(): Promise<boolean>;
  /** Whether this computer has ever completed its first download of the lab's data. */
  isSetUp(): Promise<boolean>;
  /**
   * Notes that the first sync is complete. Also notes from which time on this computer has all finished work, because the server
   * sends a new computer only what the others keep.
   */
  markSetUp(at: string): Promise<void>;
  counts(): Promise<SyncCounts>;
  /**
   * The number of refused changes for each reason. Changes that only wait for another change are counted under `HELD_BY_REFUSED`
   * or `HELD_BY_UNIT`. The reason of the oldest change comes first.
   */
  turnedAway(): Promise<{ reason: string; count: number }[]>;
}
