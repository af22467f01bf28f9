import type {
  Clock,
  ConflictStore,
  FlaggedChange,
  LogEntries,
  NotedSnapshot,
  RecordRef,
  ReportPicture,
  SettlementFollowUp,
  SettlePlan,
  SyncCounts,
  SyncStatus,
  SyncStore,
  UnitOfWork,
} from '@orvane/application';
import { NOTED_SNAPSHOTS } from '@orvane/application';
import type { ChangeEntry, ChangeUnit, Directory, EarlierResults, SyncedEntry } from '@orvane/contracts';
import { holdingCutoff, sum } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { checkpointLargeLogAfterCommit, runLargeWriteInOpenTransaction } from '../db/large-transactions.ts';
import { directoryKeepMonths, saveDirectory } from './directory.ts';
import { saveEarlierResults } from './earlier-results.ts';
import { SqliteFinance } from './finance.ts';
import { SqliteFlags } from './flags.ts';
import { removeSentVendorEntries } from './holding.ts';
import {
  advanceLatestSeen,
  deleteLocalState,
  getLocalState,
  KNOWN_SINCE_KEY,
  LAST_SYNCED_KEY,
  LATEST_SEEN_KEY,
  RETIRED_KEY,
  SET_UP_KEY,
  SNAPSHOT_REVISED_KEY,
  setLocalState,
} from './local-state.ts';
import { listPatientsWithoutEarlierResults, markClosedInvoices } from './open-band.ts';
import { PulledEntries } from './pulled-entries.ts';
import { receiveInvoicingSetup } from './receive-invoicing-setup.ts';
import { missingPatientInvoiceReportAssets, savePatientInvoiceReportAsset } from './report-assets.ts';
import { listRefusedOrConflictedChanges, resolveUnsentPatientChange, validate } from './settlement.ts';
import {
  readableCatalogRevision,
  readableInvoicingRevision,
  readableReportSetupRevision,
  saveCatalog,
  saveReportSetup,
} from './snapshots.ts';
import { prepareOnce } from './sql.ts';
import { markRefused, markSent, pendingUnits, recordConflict, reopenTurnedAway } from './sync-outbox.ts';
import { isLastSyncOld, isSyncOverdue } from './sync-overdue.ts';
import { type QueuedCall, queuedCall } from './transaction-queue.ts';

/** The approximate size of a log entry in the database. */
const ENTRY_BYTES = 1300;
/**
 * This computer stores the latest time that it has seen, to notice if its clock is set back. If the stored time is ahead of the
 * server's time by more than this, the server's time replaces it.
 */
const SERVER_TIME_ALLOWANCE_MS = 60_000;

/**
 * If this class is used for syncing, the constructor's `unitOfWork` must not start a sync after each transaction. Otherwise, each
 * sync would start the next one.
 */
export class SqliteSyncStore implements SyncStore, ConflictStore {
  readonly #db: Database;
  readonly #uow: UnitOfWork;
  readonly #clock: Clock;
  readonly #appVersion: string;
  readonly #queued: QueuedCall;
  readonly #pulled: PulledEntries;

  constructor(db: Database, unitOfWork: UnitOfWork, clock: Clock, appVersion: string) {
    this.#db = db;
    this.#uow = unitOfWork;
    this.#clock = clock;
    this.#appVersion = appVersion;
    this.#queued = queuedCall(unitOfWork);
    this.#pulled = new PulledEntries(db, new SqliteFinance(db), new SqliteFlags(db));
  }

  #now(): string {
    return this.#clock.now().toISOString();
  }

  pendingUnits(target: number, except: ReadonlySet<string> = new Set()): Promise<ChangeUnit[]> {
    return this.#queued(() => pendingUnits(this.#db, target, except, this.#now()));
  }

  markSent(entryId: string): Promise<void> {
    return this.#queued(() => markSent(this.#db, entryId));
  }

  markRefused(entryId: string, reason: string): Promise<void> {
    return this.#queued(() => {
      const refused = markRefused(this.#db, entryId, reason, this.#appVersion);
      // While this change waited to be sent, this computer didn't store newer data of the patient. So the patient is now loaded
      // from the server again. If the change was the patient's registration (`baseVersion` is 0), the server doesn't have the
      // patient.
      if (refused?.aggregateType === 'patient' && refused.baseVersion > 0) this.#pulled.noteWanted(refused, this.#now());
    });
  }

  recordConflict(entry: ChangeEntry, _currentVersion: number, currentState: unknown): Promise<void> {
    return this.#uow.run(tx => {
      const adopted = recordConflict(this.#db, entry, currentState, this.#now());
      if (adopted) tx.patients.save(adopted);
    });
  }

  /**
   * Lets refused changes be sent again after an update of the application. Opens its own transaction, so it must be called before
   * the transaction queue is used.
   */
  reopenTurnedAway(appVersion: string): number {
    return reopenTurnedAway(this.#db, appVersion, this.#now());
  }

  removeSentVendorEntries(): Promise<void> {
    return this.#queued(() => {
      removeSentVendorEntries(this.#db);
    });
  }

  getCursor(): Promise<string> {
    return this.#queued(() => this.#pulled.readCursor());
  }

  applyPulled(entries: readonly SyncedEntry[], nextAfter: string): Promise<void> {
    return this.#uow.run(async tx => {
      await this.#pulled.applyEntries(tx, entries, this.#now());
      this.#pulled.moveCursor(nextAfter);
    });
  }

  async applyStart(entries: LogEntries, position: string): Promise<void> {
    const copied = this.#uow.run(tx =>
      runLargeWriteInOpenTransaction(this.#db, entries.length * ENTRY_BYTES, async () => {
        await this.#pulled.applyEntries(tx, entries, this.#now());
        this.#pulled.moveCursor(position);
      }),
    );
    await copied.finally(() => checkpointLargeLogAfterCommit(this.#db));
  }

  markClosedInvoices(): Promise<void> {
    return markClosedInvoices(this.#db, this.#queued);
  }

  wantedRecords(limit: number): Promise<RecordRef[]> {
    return this.#queued(() =>
      prepareOnce<[number], RecordRef>(
        this.#db,
        `SELECT aggregate_type AS aggregateType, aggregate_id AS aggregateId FROM record_wanted
         ORDER BY noted_at, aggregate_id LIMIT ?`,
      ).all(limit),
    );
  }

  applyFetched(wanted: RecordRef, entries: readonly SyncedEntry[]): Promise<void> {
    return this.#uow.run(async tx => {
      await this.#pulled.applyEntries(tx, entries, this.#now());
      for (const ref of [wanted, ...entries]) this.#pulled.forgetWanted(ref);
    });
  }

  patientsWithoutEarlierResults(limit: number): Promise<string[]> {
    return this.#queued(() => listPatientsWithoutEarlierResults(this.#db, limit));
  }

  saveEarlierResults(patientId: string, results: EarlierResults['results']): Promise<void> {
    return this.#queued(() => saveEarlierResults(this.#db, patientId, results));
  }

  saveDirectory(directory: Directory): Promise<void> {
    return this.#queued(() => saveDirectory(this.#db, directory));
  }

  catalogRevision(): Promise<string | null> {
    return this.#queued(() => readableCatalogRevision(this.#db));
  }

  invoicingRevision(): Promise<number | null> {
    return this.#queued(() => readableInvoicingRevision(this.#db));
  }

  patientInvoiceReportSetupRevision(): Promise<string | null> {
    return this.#queued(() => readableReportSetupRevision(this.#db));
  }

  saveCatalog(snapshot: { revision: string }): Promise<void> {
    return this.#queued(() => saveCatalog(this.#db, snapshot));
  }

  saveInvoicingSetup(snapshot: { revision: number }): Promise<void> {
    return this.#queued(() => receiveInvoicingSetup(this.#db, snapshot, this.#clock.now()));
  }

  saveReportSetup(snapshot: { revision: string }): Promise<void> {
    return this.#queued(() => saveReportSetup(this.#db, snapshot));
  }

  /**
   * Returns the parts of the lab's setup that must be downloaded, because they are missing, unreadable or not the server's newest
   * version.
   */
  staleSnapshots(): Promise<ReadonlySet<NotedSnapshot>> {
    return this.#queued(() => {
      const held: Record<NotedSnapshot, string | number | null> = {
        catalog: readableCatalogRevision(this.#db),
        invoicing: readableInvoicingRevision(this.#db),
        reportSetup: readableReportSetupRevision(this.#db),
      };
      const isStale = (name: NotedSnapshot) => {
        if (held[name] === null) return true;
        const noted = getLocalState(this.#db, SNAPSHOT_REVISED_KEY + name);
        return noted !== null && noted !== String(held[name]);
      };
      return new Set(NOTED_SNAPSHOTS.filter(isStale));
    });
  }

  missingPatientInvoiceReportAssets(): Promise<string[]> {
    return this.#queued(() => missingPatientInvoiceReportAssets(this.#db));
  }

  savePatientInvoiceReportAsset(id: string, picture: ReportPicture): Promise<void> {
    return this.#queued(() => savePatientInvoiceReportAsset(this.#db, id, picture));
  }

  getLastSyncedAt(): Promise<string | null> {
    return this.#queued(() => getLocalState(this.#db, LAST_SYNCED_KEY));
  }

  setLastSyncedAt(at: string, byServer: string | null): Promise<void> {
    return this.#queued(() => {
      setLocalState(this.#db, LAST_SYNCED_KEY, at);
      deleteLocalState(this.#db, RETIRED_KEY);
      const seen = Date.parse(getLocalState(this.#db, LATEST_SEEN_KEY) ?? '');
      if (byServer !== null && seen - Date.parse(byServer) > SERVER_TIME_ALLOWANCE_MS) {
        setLocalState(this.#db, LATEST_SEEN_KEY, byServer);
      } else {
        // The server's time or this computer's time is stored, whichever is earlier. Offline logins are refused while this
        // computer's clock is far behind the stored time, because it may have been set back. So a stored time in the future would
        // prevent all offline logins.
        advanceLatestSeen(this.#db, byServer !== null && byServer < at ? byServer : at);
      }
    });
  }

  noteRetired(): Promise<void> {
    return this.#queued(() => setLocalState(this.#db, RETIRED_KEY, 'yes'));
  }

  isRetired(): Promise<boolean> {
    return this.#queued(() => getLocalState(this.#db, RETIRED_KEY) !== null);
  }

  isOverdue(): Promise<boolean> {
    return this.#queued(() => isSyncOverdue(this.#db, this.#clock.now()));
  }

  isLastSyncOld(): Promise<boolean> {
    return this.#queued(() => isLastSyncOld(this.#db, this.#clock.now()));
  }

  isSetUp(): Promise<boolean> {
    return this.#queued(() => getLocalState(this.#db, SET_UP_KEY) !== null);
  }

  markSetUp(at: string): Promise<void> {
    return this.#queued(() => {
      if (getLocalState(this.#db, SET_UP_KEY) !== null) return;
      setLocalState(this.#db, SET_UP_KEY, at);
      const since = holdingCutoff(at, directoryKeepMonths(this.#db));
      if (since !== null) setLocalState(this.#db, KNOWN_SINCE_KEY, since);
    });
  }

  counts(): Promise<SyncCounts> {
    return this.#queued(() => {
      const counts = { pending: 0, conflicts: 0, refused: 0 };
      const rows = prepareOnce<[], { state: keyof SyncCounts; count: number }>(
        this.#db,
        "SELECT iif(status = 'conflicted', 'conflicts', status) AS state, count(*) AS count FROM outbox GROUP BY status",
      ).all();
      for (const { state, count } of rows) counts[state] = count;
      return counts;
    });
  }

  turnedAway(): Promise<{ reason: string; count: number }[]> {
    return this.#queued(() =>
      prepareOnce<[], { reason: string; count: number }>(
        this.#db,
        `SELECT coalesce(reason, 'REFUSED') AS reason, count(*) AS count FROM outbox WHERE status = 'refused'
         GROUP BY coalesce(reason, 'REFUSED') ORDER BY min(seq)`,
      ).all(),
    );
  }

  /**
   * Counts the changes that the server didn't accept. Refused changes to a patient's data count as conflicts, because users
   * review them in the same list as the conflicts.
   */
  leftToSettle(): Promise<Pick<SyncStatus, 'conflicts' | 'refused' | 'turnedAway'>> {
    return this.#queued(() => {
      const left = prepareOnce<[], { ofPatients: 0 | 1; reason: string; count: number }>(
        this.#db,
        `SELECT status = 'conflicted' OR json_extract(entry, '$.aggregateType') = 'patient' AS ofPatients,
           coalesce(reason, 'REFUSED') AS reason, count(*) AS count
         FROM outbox WHERE status IN ('conflicted', 'refused') GROUP BY 1, 2 ORDER BY min(seq)`,
      ).all();
      const patients = left.filter(({ ofPatients }) => ofPatients);
      const others = left.filter(({ ofPatients }) => !ofPatients);
      return {
        conflicts: sum(patients, ({ count }) => count),
        refused: sum(others, ({ count }) => count),
        turnedAway: others.map(({ reason, count }) => ({ reason, count })),
      };
    });
  }

  flagged(): Promise<FlaggedChange[]> {
    return this.#queued(() => listRefusedOrConflictedChanges(this.#db));
  }

  cursor(): Promise<string> {
    return this.getCursor();
  }

  check(plan: SettlePlan): Promise<void> {
    return this.#uow.run(tx => {
      validate(this.#db, plan, tx, this.#pulled.readCursor());
    });
  }

  settle(plan: SettlePlan, followUp: SettlementFollowUp): Promise<void> {
    return this.#uow.run(tx => resolveUnsentPatientChange(this.#db, plan, tx, this.#pulled.readCursor(), followUp, this.#now()));
  }
}
