// Stores the entries downloaded from the server's log of changes, and how far the log was read. Must be used inside an open
// transaction.
import { applyPulledEntries, type PulledEntryTargets, type RecordRef, type UnitOfWorkTx } from '@orvane/application';
import type { SyncedEntry } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { BreakTimer } from '../long-work.ts';
import type { SqliteFinance } from './finance.ts';
import type { SqliteFlags } from './flags.ts';
import { holdsRecord } from './holding.ts';
import { SNAPSHOT_REVISED_KEY, setLocalState } from './local-state.ts';
import {
  allRows,
  blocksDependentChanges,
  isPending,
  type OutboxRow,
  readOutboxEntry,
  waitsForRefusedChange,
} from './outbox-rows.ts';
import { prepareOnce } from './sql.ts';
import { markSent } from './sync-outbox.ts';

export const CURSOR_KEY = 'cursor';

/**
 * The types of money records. The server can send such a record without the id of the computer that created it, and later again
 * with this id. The id is then added to the record on this computer.
 */
export const MONEY_AGGREGATES: ReadonlySet<string> = new Set([
  'patient-payment',
  'patient-refund',
  'patient-invoice-cancellation',
  'patient-invoice-discount-decision',
]);

/**
 * Returns true if the server refused this change. A change that only waits for a refused change also has the status `refused`,
 * but doesn't count.
 */
const isRefusedItself = (row: OutboxRow): boolean => row.status === 'refused' && !waitsForRefusedChange(row);

/**
 * This computer's changes that the server hasn't accepted. Leaves out conflicts for which the server's version of the patient is
 * already stored here.
 */
class WaitingChanges {
  readonly #db: Database;
  #rows: OutboxRow[] | undefined;

  constructor(db: Database) {
    this.#db = db;
  }

  includeOneOf(aggregateId: string): boolean {
    return this.#of(aggregateId).some(row => !isRefusedItself(row));
  }

  refusedOn(aggregateId: string): number | null {
    const [refused] = this.#of(aggregateId);
    return refused && isRefusedItself(refused) ? readOutboxEntry(this.#db, refused).baseVersion : null;
  }

  /**
   * Removes a change from the outbox because the server already has it. The change may still be there if the server's response
   * was lost.
   */
  takeOut(entryId: string): void {
    const arrived = this.#read().find(row => row.id === entryId && isPending(row));
    if (!arrived) return;
    markSent(this.#db, entryId);
    this.#rows = this.#read().filter(row => row !== arrived);
  }

  #of(aggregateId: string): OutboxRow[] {
    return this.#read().filter(row => row.aggregateId === aggregateId);
  }

  /** Reads the outbox only once, because nothing is added to it while changes from the server are stored. */
  #read(): OutboxRow[] {
    this.#rows ??= allRows(this.#db).filter(row => isPending(row) || blocksDependentChanges(row));
    return this.#rows;
  }
}

export class PulledEntries {
  readonly #db: Database;
  readonly #finance: SqliteFinance;
  readonly #flags: SqliteFlags;

  constructor(db: Database, finance: SqliteFinance, flags: SqliteFlags) {
    this.#db = db;
    this.#finance = finance;
    this.#flags = flags;
  }

  /**
   * Applies all entries, using the transaction that is already open. On a new computer this takes seconds, so it pauses regularly
   * to let the back end do other work.
   */
  async applyEntries(tx: UnitOfWorkTx, entries: Iterable<SyncedEntry>, at: string): Promise<void> {
    const waiting = new WaitingChanges(this.#db);
    const targets = this.#targets(tx, waiting, at);
    const breaks = new BreakTimer();
    for (const entry of entries) {
      // The server already has this change, so it must no longer count as unsent. While a patient has unsent changes, the
      // patient's changes from the server are skipped.
      if (entry.aggregateType === 'patient') waiting.takeOut(entry.id);
      applyPulledEntries(targets, [entry]);
      this.#fillInComputer(entry);
      if (breaks.due) await breaks.take();
    }
  }

  readCursor(): string {
    const row = prepareOnce<[string], { value: string }>(this.#db, 'SELECT value FROM sync_state WHERE key = ?').get(CURSOR_KEY);
    return row?.value ?? '0';
  }

  /** Moves the sync position forward, never back. Positions can exceed 2^53, so they are compared as big integers. */
  moveCursor(position: string): void {
    if (BigInt(position) > BigInt(this.readCursor())) this.writeCursor(position);
  }

  writeCursor(position: string): void {
    prepareOnce<[string, string]>(
      this.#db,
      'INSERT INTO sync_state (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value',
    ).run(CURSOR_KEY, position);
  }

  noteWanted({ aggregateType, aggregateId }: RecordRef, at: string): void {
    prepareOnce<[string, string, string]>(
      this.#db,
      `INSERT INTO record_wanted (aggregate_type, aggregate_id, noted_at) VALUES (?, ?, ?)
       ON CONFLICT (aggregate_type, aggregate_id) DO NOTHING`,
    ).run(aggregateType, aggregateId, at);
  }

  forgetWanted({ aggregateType, aggregateId }: RecordRef): void {
    prepareOnce<[string, string]>(this.#db, 'DELETE FROM record_wanted WHERE aggregate_type = ? AND aggregate_id = ?').run(
      aggregateType,
      aggregateId,
    );
  }

  #targets({ patients, patientInvoices, lab }: UnitOfWorkTx, waiting: WaitingChanges, at: string): PulledEntryTargets {
    const db = this.#db;
    return {
      patients,
      patientInvoices,
      lab,
      finance: this.#finance,
      hasLocalEntries: id => waiting.includeOneOf(id),
      refusedOn: id => waiting.refusedOn(id),
      noteSnapshotRevised: (name, revision) => setLocalState(db, SNAPSHOT_REVISED_KEY + name, revision),
      saveFlag: raised => this.#flags.saveFlag(raised),
      saveFlagSettlement: (...settlement) => this.#flags.saveFlagSettlement(...settlement),
      holds: (kind, id) => holdsRecord(db, kind, id),
      noteWanted: ref => this.noteWanted(ref, at),
    };
  }

  #fillInComputer({ aggregateType, aggregateId, labComputerId }: SyncedEntry): void {
    if (labComputerId === null || !MONEY_AGGREGATES.has(aggregateType)) return;
    prepareOnce<[string, string]>(
      this.#db,
      'UPDATE patient_invoice_event SET lab_computer_id = ? WHERE id = ? AND lab_computer_id IS NULL',
    ).run(labComputerId, aggregateId);
  }
}
