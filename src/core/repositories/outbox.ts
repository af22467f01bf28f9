import { randomUUID } from 'node:crypto';
import type { Outbox } from '@orvane/application';
import type { ChangeEntry, UnitRevisions } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { getLocalState, RETIRED_KEY, VERSION_KEY } from './local-state.ts';

/**
 * Used for changes that were stored by older versions of the application, which didn't store the versions of the lab's setup with
 * each change.
 */
export const NO_REVISIONS: UnitRevisions = { catalog: null, invoicing: null, reportSetup: null, directory: null };

/**
 * Stores changes until the server has them. The changes of one transaction form a unit, which is sent completely or not at all.
 */
export class SqliteOutbox implements Outbox {
  readonly #db: Database;
  readonly #append;
  readonly #addUnit;
  readonly #pending;
  readonly #revisions;
  #unit: { id: string; written: boolean } | undefined;

  constructor(db: Database) {
    this.#db = db;
    this.#append = db.prepare<[entry: string, unitId: string | null]>('INSERT INTO outbox (entry, unit_id) VALUES (?, ?)');
    this.#addUnit = db.prepare<[id: string, revisions: string]>('INSERT INTO outbox_unit (id, revisions) VALUES (?, ?)');
    this.#pending = db.prepare<[], { entry: string }>("SELECT entry FROM outbox WHERE status = 'pending' ORDER BY seq");
    this.#revisions = db.prepare<[string], UnitRevisions>(`
      SELECT
        (SELECT revision FROM catalog_snapshot) AS catalog,
        (SELECT CAST(revision AS TEXT) FROM invoicing_setup_snapshot) AS invoicing,
        (SELECT revision FROM report_setup) AS reportSetup,
        (SELECT value FROM local_state WHERE key = ?) AS directory`);
  }

  startUnit(): void {
    this.#unit = { id: randomUUID(), written: false };
  }

  endUnit(): void {
    this.#unit = undefined;
  }

  /** If this computer was retired, nothing more can be saved, because the lab would never receive it. */
  append(entry: ChangeEntry): void {
    if (getLocalState(this.#db, RETIRED_KEY) !== null)
      throw new DomainError('THIS_COMPUTER_RETIRED', 'This computer was retired.');
    if (this.#unit && !this.#unit.written) {
      this.#addUnit.run(this.#unit.id, JSON.stringify(this.heldRevisions()));
      this.#unit.written = true;
    }
    this.#append.run(JSON.stringify(entry), this.#unit?.id ?? null);
  }

  /** All changes waiting to be sent, in the order they were made. */
  pending(): ChangeEntry[] {
    return this.#pending.all().map(row => JSON.parse(row.entry));
  }

  /**
   * Returns the versions of the lab's setup that this computer uses now: one for each part, such as the test catalog and the
   * staff list.
   */
  heldRevisions(): UnitRevisions {
    return this.#revisions.get(VERSION_KEY) ?? NO_REVISIONS;
  }
}
