import { stateOf, testChains } from '@orvane/application';
import { DAY_MS, groupKept, holdingCutoff, labTestOpen } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { directoryKeepMonths } from './directory.ts';
import { forgetEarlierResults } from './earlier-results.ts';
import { strictlyBefore } from './instants.ts';
import { SqliteLab } from './lab.ts';
import { advanceRemovedBefore } from './local-state.ts';
import { openFlagRecords } from './open-flags.ts';
import { SqlitePatientInvoices } from './patient-invoices.ts';
import { NEVER_CANCELLED } from './patients.ts';
import { readLocalInvoicingSetup } from './snapshots.ts';
import { prepareOnce } from './sql.ts';

/**
 * The time between two deletions of old records from this computer, in milliseconds. The first deletion runs when the application
 * starts.
 */
export const REMOVAL_EVERY_MS = DAY_MS;

const REMOVED_AT_ONCE = 200;
/**
 * The application doesn't respond while old invoices are deleted. So at most this many are deleted at once, and the others on
 * later days.
 */
const MOST_INVOICES_A_RUN = 2000;

/** The database table of each kind of record. */
export const TABLE_OF: ReadonlyMap<string, string> = new Map([
  ['patient', 'patient'],
  ['patient-invoice', 'patient_invoice'],
  ['patient-payment', 'patient_invoice_event'],
  ['patient-refund', 'patient_invoice_event'],
  ['patient-invoice-cancellation', 'patient_invoice_event'],
  ['patient-invoice-discount-decision', 'patient_invoice_event'],
  ['patient-order', 'patient_order'],
  ['lab-test', 'lab_test'],
  ['lab-test-log', 'lab_test_log'],
  ['patient-invoice-handover', 'patient_invoice_handover'],
  ['voucher-entry', 'voucher_entry'],
  ['voucher-entry-void', 'voucher_entry_void'],
  ['cash-drawer-count', 'cash_drawer_count'],
  ['cash-drawer-removal', 'cash_drawer_removal'],
  ['flag', 'flag'],
]);

/**
 * True if this computer has the record. Also true for kinds of records that computers never keep, so that they aren't fetched.
 */
export function holdsRecord(db: Database, kind: string, id: string): boolean {
  const table = TABLE_OF.get(kind);
  if (!table) return true;
  // Ids may be in upper or lower case. Three exact lookups use the index; a case-insensitive search would scan the table.
  const sql = `SELECT 1 FROM ${table} WHERE id IN (:id, lower(:id), upper(:id))`;
  return prepareOnce<[{ id: string }]>(db, sql).get({ id }) !== undefined;
}

const NAMED_RECORDS = [
  'aggregateId',
  'payload.patientInvoiceId',
  'payload.labTestId',
  'payload.voucherEntryId',
  'payload.vendorEntryId',
]
  .map(path => `json_extract(entry, '$.${path}')`)
  .map(id => `SELECT lower(${id}) AS id FROM outbox WHERE ${id} IS NOT NULL`)
  .join(' UNION ALL ');

/** The ids, in lower case, of all records with unsent changes, and of the records to which they belong. */
export function unsentIds(db: Database): Set<string> {
  const named = prepareOnce<[], { id: string }>(db, NAMED_RECORDS).all();
  return new Set(named.map(({ id }) => id));
}

/** Runs `work` while `holding_removal` has a row. Only then does the database allow stored records to be deleted. */
export function removing<Result>(db: Database, work: () => Result): Result {
  prepareOnce(db, 'INSERT INTO holding_removal (one) VALUES (1)').run();
  try {
    return work();
  } finally {
    prepareOnce(db, 'DELETE FROM holding_removal').run();
  }
}

/** Deletes the vendor entries that the server has already received. Only the server keeps the vendors' accounts. */
export function removeSentVendorEntries(db: Database): number {
  const unsent = unsentIds(db);
  const sent = (table: string) =>
    prepareOnce<[], { id: string }>(db, `SELECT id FROM ${table}`)
      .all()
      .filter(({ id }) => !unsent.has(id.toLowerCase()));
  const voids = sent('vendor_entry_void');
  const entries = sent('vendor_entry');
  if (voids.length + entries.length === 0) return 0;

  db.transaction(() =>
    removing(db, () => {
      for (const { id } of voids) prepareOnce<[string]>(db, 'DELETE FROM vendor_entry_void WHERE id = ?').run(id);
      for (const { id } of entries) prepareOnce<[string]>(db, 'DELETE FROM vendor_entry WHERE id = ?').run(id);
    }),
  )();
  return voids.length + entries.length;
}

/**
 * The ids of an invoice's records, and the time of the latest one. Old records are deleted from this computer only together with
 * their whole invoice.
 */
export interface InvoiceGroup {
  /** The ids of the invoice and of all records that belong to it, in lower case. */
  recordIds: string[];
  testIds: string[];
  latestAt: string;
}

interface FinanceRecord {
  table: 'voucher_entry' | 'cash_drawer_count' | 'cash_drawer_removal';
  id: string;
  voidIds: string[];
}

const GROUP = `
  WITH test AS MATERIALIZED (
    SELECT t.id FROM patient_order o JOIN lab_test t ON t.order_id = o.id WHERE o.patient_invoice_id = :id)
  SELECT id, occurred_at AS at FROM patient_invoice_event WHERE patient_invoice_id = :id
  UNION ALL SELECT id, opened_at FROM patient_order WHERE patient_invoice_id = :id
  UNION ALL SELECT id, occurred_at FROM patient_invoice_handover WHERE patient_invoice_id = :id
  UNION ALL SELECT id, NULL FROM test
  UNION ALL SELECT id, occurred_at FROM lab_test_log WHERE lab_test_id IN (SELECT id FROM test)
  UNION ALL SELECT id, chosen_at FROM lab_test_chain_choice WHERE lab_test_id IN (SELECT id FROM test)`;

/** Keeps the days of the first and the last visit of each patient whose invoices are removed. */
const KEEP_VISIT_DAYS = `
  INSERT INTO patient_removed_visits
    SELECT i.patient_id, min(i.lab_business_day), max(i.lab_business_day) FROM patient_invoice i
    WHERE i.id IN (SELECT value FROM json_each(?)) AND ${NEVER_CANCELLED} GROUP BY i.patient_id
    ON CONFLICT (patient_id) DO UPDATE
      SET first_day = min(first_day, excluded.first_day), last_day = max(last_day, excluded.last_day)`;

/**
 * Removes finished work from this computer if it is older than the lab's settings allow. Work that is unsent, flagged or unpaid
 * stays.
 */
export class SqliteHolding {
  readonly #db: Database;
  readonly #invoices: SqlitePatientInvoices;
  readonly #lab: SqliteLab;

  constructor(db: Database) {
    this.#db = db;
    this.#invoices = new SqlitePatientInvoices(db);
    this.#lab = new SqliteLab(db);
  }

  removeOld(now: Date): { patientInvoices: number; financeRecords: number; vendorEntries: number } {
    const db = this.#db;
    const vendorEntries = removeSentVendorEntries(db);
    const cutoff = holdingCutoff(now.toISOString(), directoryKeepMonths(db), this.latestOwnCount());
    if (cutoff === null) return { patientInvoices: 0, financeRecords: 0, vendorEntries };

    const unsent = unsentIds(db);
    const openFlagged = this.openFlagRecords();
    const invoices = this.#invoicesGone(cutoff, unsent, openFlagged);
    const finance = this.financeGone(cutoff, unsent, openFlagged);
    this.#removeInParts([...invoices], part => this.#removeInvoices(part));
    this.#removeInParts(finance, part => this.#removeFinanceRecords(part));
    if (invoices.size + finance.length > 0) advanceRemovedBefore(db, cutoff);
    return { patientInvoices: invoices.size, financeRecords: finance.length, vendorEntries };
  }

  /**
   * Returns the clock's time, but no later than the last online login. Otherwise, a clock set years ahead would delete all
   * finished invoices.
   */
  surelyNow(clock: Date): Date {
    const told = prepareOnce<[], { at: string }>(
      this.#db,
      'SELECT last_online_login_at AS at FROM local_login ORDER BY julianday(last_online_login_at) DESC LIMIT 1',
    ).get();
    return told && Date.parse(told.at) < clock.getTime() ? new Date(told.at) : clock;
  }

  /**
   * Returns the time of the last count of this computer's cash drawer, or "never". Returns null if the computer has no cash
   * drawer.
   */
  latestOwnCount(): string | null {
    const db = this.#db;
    const own = prepareOnce<[], { id: string }>(db, 'SELECT lab_computer_id AS id FROM lab_computer_identity').get();
    if (!own) return null;
    const count = prepareOnce<[string], { at: string }>(
      db,
      'SELECT counted_at AS at FROM cash_drawer_count WHERE lab_computer_id = ? ORDER BY julianday(counted_at) DESC LIMIT 1',
    ).get(own.id);
    if (count) return count.at;
    const numbersInvoices = (readLocalInvoicingSetup(db)?.invoiceCode ?? null) !== null;
    const tookMoney = prepareOnce<[string]>(db, 'SELECT 1 FROM patient_invoice_event WHERE lab_computer_id = ? LIMIT 1').get(
      own.id,
    );
    return numbersInvoices || tookMoney ? 'never' : null;
  }

  openFlagRecords(): Set<string> {
    return openFlagRecords(this.#db);
  }

  invoiceGroup(invoiceId: string, placedAt: string): InvoiceGroup {
    const rows = prepareOnce<[{ id: string }], { id: string; at: string | null }>(this.#db, GROUP).all({ id: invoiceId });
    let latestAt = placedAt;
    for (const { at } of rows) if (at !== null && Date.parse(at) > Date.parse(latestAt)) latestAt = at;
    return {
      recordIds: [invoiceId, ...rows.map(({ id }) => id)].map(id => id.toLowerCase()),
      testIds: rows.filter(({ at }) => at === null).map(({ id }) => id),
      latestAt,
    };
  }

  #invoicesGone(cutoff: string, unsent: ReadonlySet<string>, openFlagged: ReadonlySet<string>): Map<string, InvoiceGroup> {
    const old = prepareOnce<[{ before: string }], { id: string; placedAt: string }>(
      this.#db,
      `SELECT id, placed_at AS placedAt FROM patient_invoice WHERE ${strictlyBefore('placed_at')}`,
    ).all({ before: cutoff });
    const gone = new Map<string, InvoiceGroup>();
    for (const { id, placedAt } of old) {
      const group = this.invoiceGroup(id, placedAt);
      if (Date.parse(group.latestAt) >= Date.parse(cutoff)) continue;
      if (group.recordIds.some(record => unsent.has(record) || openFlagged.has(record))) continue;
      if (!this.#kept(id, group, cutoff)) gone.set(id, group);
      if (gone.size >= MOST_INVOICES_A_RUN) break;
    }
    return gone;
  }

  #kept(invoiceId: string, { testIds, latestAt }: InvoiceGroup, cutoff: string): boolean {
    const invoice = this.#invoices.findPatientInvoice(invoiceId);
    if (!invoice) return true;
    const { balanceDuePaise, refundDuePaise } = stateOf(invoice, this.#invoices.events(invoiceId));
    const openTest = testIds.some(id => labTestOpen(testChains(this.#lab.records(id), this.#lab.chainChoices(id))));
    return groupKept({ latestAt, balanceDuePaise, refundDuePaise, openTest, openFlag: false }, cutoff);
  }

  /**
   * Finds old records that can be deleted from this computer: income, expenses, counts of the cash drawer, and records of cash
   * taken out of it.
   */
  financeGone(before: string, unsent: ReadonlySet<string>, openFlagged: ReadonlySet<string>): FinanceRecord[] {
    const db = this.#db;
    const leaves = (id: string) => !unsent.has(id.toLowerCase()) && !openFlagged.has(id.toLowerCase());
    const voidsOf = prepareOnce<[string], { id: string; at: string }>(
      db,
      'SELECT id, voided_at AS at FROM voucher_entry_void WHERE voucher_entry_id = ?',
    );
    const old = (table: FinanceRecord['table'], instant: string) =>
      prepareOnce<[{ before: string }], { id: string }>(db, `SELECT id FROM ${table} WHERE ${strictlyBefore(instant)}`)
        .all({ before })
        .map(({ id }): FinanceRecord => ({ table, id, voidIds: [] }));

    const entries = old('voucher_entry', 'recorded_at').flatMap(entry => {
      const voids = voidsOf.all(entry.id);
      if (voids.some(({ at }) => Date.parse(at) >= Date.parse(before))) return [];
      return [{ ...entry, voidIds: voids.map(({ id }) => id) }];
    });
    const drawer = [...old('cash_drawer_count', 'counted_at'), ...old('cash_drawer_removal', 'removed_at')];
    return [...entries, ...drawer].filter(({ id, voidIds }) => [id, ...voidIds].every(leaves));
  }

  /**
   * Removes the flags (warnings) on these records, the flags on those flags, and so on. Also removes the notes with which users
   * marked these flags as settled.
   */
  removeFlagsOn(recordIds: readonly string[]): void {
    const db = this.#db;
    const flags = prepareOnce<[], { id: string; on: string }>(db, 'SELECT id, lower(aggregate_id) AS "on" FROM flag').all();
    const flagsOn = Map.groupBy(flags, flag => flag.on);
    let level = recordIds.map(id => id.toLowerCase());
    while (level.length > 0) {
      const found = level.flatMap(id => flagsOn.get(id) ?? []);
      for (const { id, on } of found) {
        prepareOnce<[string]>(db, 'DELETE FROM flag_settlement WHERE flag_id = ?').run(id);
        prepareOnce<[string]>(db, 'DELETE FROM flag WHERE id = ?').run(id);
        flagsOn.delete(on);
      }
      level = found.map(({ id }) => id.toLowerCase());
    }
  }

  removeInvoice(invoiceId: string, group: InvoiceGroup): void {
    this.#removeInvoices([[invoiceId, group]]);
  }

  /**
   * Removes the records in parts, each in its own savepoint (a nested transaction). SQLite keeps all changes of a savepoint in
   * memory, and a year of records would need too much. The surrounding transaction still removes all parts or none.
   */
  #removeInParts<Kept>(all: readonly Kept[], remove: (part: readonly Kept[]) => void): void {
    for (let start = 0; start < all.length; start += REMOVED_AT_ONCE) {
      const part = all.slice(start, start + REMOVED_AT_ONCE);
      this.#db.transaction(() => removing(this.#db, () => remove(part)))();
    }
  }

  /** Deletes the invoices. Records that refer to an invoice must be deleted before it. */
  #removeInvoices(invoices: readonly (readonly [id: string, group: InvoiceGroup])[]): void {
    this.removeFlagsOn(invoices.flatMap(([, group]) => group.recordIds));
    const ids = invoices.map(([id]) => id);
    forgetEarlierResults(this.#db, ids);
    const testIds = invoices.flatMap(([, group]) => group.testIds);
    this.#deleteWhere('lab_test_chain_choice', 'lab_test_id', testIds);
    this.#deleteWhere('lab_test_log', 'lab_test_id', testIds);
    this.#deleteWhere('lab_test', 'id', testIds);
    prepareOnce<[string]>(this.#db, KEEP_VISIT_DAYS).run(JSON.stringify(ids));
    for (const table of OF_INVOICE) this.#deleteWhere(table, 'patient_invoice_id', ids);
    this.#deleteWhere('patient_invoice', 'id', ids);
  }

  #removeFinanceRecords(records: readonly FinanceRecord[]): void {
    const voidIds = records.flatMap(record => record.voidIds);
    this.removeFlagsOn([...records.map(({ id }) => id), ...voidIds]);
    this.#deleteWhere('voucher_entry_void', 'id', voidIds);
    for (const [table, ofTable] of Map.groupBy(records, record => record.table)) {
      this.#deleteWhere(
        table,
        'id',
        ofTable.map(({ id }) => id),
      );
    }
  }

  #deleteWhere(table: string, column: string, values: readonly string[]): void {
    const sql = `DELETE FROM ${table} WHERE ${column} IN (SELECT value FROM json_each(?))`;
    prepareOnce<[string]>(this.#db, sql).run(JSON.stringify(values));
  }
}

const OF_INVOICE = [
  'patient_order',
  'patient_invoice_handover',
  'patient_invoice_event',
  'patient_invoice_item',
  'lab_patient_invoice_closed',
] as const;
