/*
 * Keeps voucher entries, vendor entries, voids, drawer counts and drawer removals in SQLite and
 * reads them back. The constructor prepares nearly all the queries; the `add` methods insert
 * single rows and the other methods only read. A void is a row of its own, so whether an entry is
 * voided is worked out on reading, from the earliest void. The time of a count from `lastCount`
 * can serve as the start for `drawerEventsSince`, which lists the later cash movements. Collection
 * statements are left to `FinanceStatements`.
 */
import type {
  DrawerCount,
  DrawerEvent,
  FinanceAggregate,
  FinanceStore,
  FinanceVoid,
  StatementRecords,
  StoredCashDrawerCount,
  StoredCashDrawerRemoval,
  StoredVendorEntry,
  StoredVoucherEntry,
  VoidTarget,
  VoidTargetKind,
  VoucherEntry,
} from '@orvane/application';
import { CASH_MODE } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import {
  COUNTS_OLDEST_FIRST,
  categoryNames,
  ENTRIES_OLDEST_FIRST,
  type EntryRow,
  SELECT_COUNTS,
  SELECT_ENTRIES,
  VOID_THAT_COUNTS,
  voucherEntryOf,
} from './finance-rows.ts';
import { FinanceStatements } from './finance-statements.ts';
import { afterAndUpTo } from './instants.ts';
import { getLocalState, missingBefore, REMOVED_BEFORE_KEY, SET_UP_KEY } from './local-state.ts';
import { prepareOnce } from './sql.ts';

/**
 * A table name can't be bound as a parameter, so `holds` puts it into the SQL text. Taking it from
 * this fixed list means that a kind without a table fails to compile.
 */
const TABLES: Readonly<Record<FinanceAggregate, string>> = {
  'voucher-entry': 'voucher_entry',
  'voucher-entry-void': 'voucher_entry_void',
  'cash-drawer-count': 'cash_drawer_count',
  'cash-drawer-removal': 'cash_drawer_removal',
  'vendor-entry': 'vendor_entry',
  'vendor-entry-void': 'vendor_entry_void',
};

/**
 * The parameters are named after the fields of the stored record, so a record can be passed as it
 * is. A parameter without a matching field makes the insert throw.
 */
const INSERT_ENTRY = `
  INSERT INTO voucher_entry (id, lab_id, lab_computer_id, staff_id, recorded_at, kind, lab_business_day, category_id, payee,
    amount_paise, mode_code, drawer, note, vendor_id)
  VALUES (:id, :labId, :labComputerId, :staffId, :at, :kind, :labBusinessDay, :categoryId, :payee,
    :amountPaise, :modeCode, :drawer, :note, :vendorId)`;

const INSERT_COUNT = `
  INSERT INTO cash_drawer_count (id, lab_id, lab_computer_id, staff_id, counted_at, expected_paise, counted_paise, reason,
    checked_by_id, lab_business_day)
  VALUES (:id, :labId, :labComputerId, :staffId, :at, :expectedPaise, :countedPaise, :reason, :checkedById, :labBusinessDay)`;

const INSERT_REMOVAL = `
  INSERT INTO cash_drawer_removal (id, lab_id, lab_computer_id, staff_id, removed_at, amount_paise, note, lab_business_day)
  VALUES (:id, :labId, :labComputerId, :staffId, :at, :amountPaise, :note, :labBusinessDay)`;

const INSERT_VENDOR_ENTRY = `
  INSERT INTO vendor_entry (id, lab_id, lab_computer_id, staff_id, recorded_at, type, vendor_id, lab_business_day, as_of,
    amount_paise, note, invoice_number, period_from, period_to, voucher_entry_category_id, for_tests)
  VALUES (:id, :labId, :labComputerId, :staffId, :at, :type, :vendorId, :labBusinessDay, :asOf,
    :amountPaise, :note, :invoiceNumber, :periodFrom, :periodTo, :voucherEntryCategoryId, :forTests)`;

/**
 * The target gives both the table and the column: 'vendor_entry' becomes the table
 * `vendor_entry_void` with the column `vendor_entry_id`.
 */
const insertVoid = (target: 'voucher_entry' | 'vendor_entry') => `
  INSERT INTO ${target}_void (id, lab_id, lab_computer_id, staff_id, voided_at, ${target}_id, reason, lab_business_day)
  VALUES (:id, :labId, :labComputerId, :staffId, :at, :targetId, :reason, :labBusinessDay)`;

/**
 * Sorts in the same way as `VOID_THAT_COUNTS`: by time, then by id. The two have to stay alike, or
 * an entry could be shown with one void and looked up with another. The storing order plays no
 * part, so computers that received the same voids in a different order agree.
 */
const selectStandingVoid = (target: 'voucher_entry' | 'vendor_entry') => `
  SELECT id, lab_id AS labId, lab_computer_id AS labComputerId, staff_id AS staffId, voided_at AS at,
    ${target}_id AS targetId, reason, lab_business_day AS labBusinessDay
  FROM ${target}_void WHERE ${target}_id = ? ORDER BY julianday(voided_at), id LIMIT 1`;

// The plus signs keep SQLite from using the indexes of these columns. Searching by time finds the few rows of the period faster.
const DRAWER_EVENTS = `
  SELECT kind, amountPaise, at, details FROM (
    SELECT iif(type = 'PatientPaymentTaken', 'payment', 'refund') AS kind, amount_paise AS amountPaise, occurred_at AS at,
      NULL AS details, 1 AS source, rowid AS stored
    FROM patient_invoice_event
    WHERE +lab_computer_id = :labComputerId AND +type IN ('PatientPaymentTaken', 'PatientRefundGiven')
      AND mode_code = '${CASH_MODE}' AND ${afterAndUpTo('occurred_at')}
    UNION ALL
    SELECT 'removal', amount_paise, removed_at, note, 2, rowid FROM cash_drawer_removal
    WHERE lab_computer_id = :labComputerId AND ${afterAndUpTo('removed_at')}
    UNION ALL
    SELECT kind, amount_paise, recorded_at, payee || coalesce(' · ' || nullif(note, ''), ''), 3, rowid FROM voucher_entry
    WHERE lab_computer_id = :labComputerId AND drawer = 1 AND ${afterAndUpTo('recorded_at')} AND ${VOID_THAT_COUNTS} IS NULL
  ) ORDER BY julianday(at), source, stored`;

/**
 * The start is excluded and the end is included, so an event at the very time of a count is not
 * taken again after it. A null `after` means that there is no start.
 */
interface Window {
  labComputerId: string;
  after: string | null;
  upTo: string;
}

/**
 * The row as SQLite returns it: `drawer` is 0 or 1, and `opening` is missing because it is not a
 * column of voucher entries.
 */
type EntryTarget = Omit<VoidTarget, 'drawer' | 'opening'> & { drawer: 0 | 1 };

/**
 * Stores the office's records, such as expenses and cash counts. Stored records are never changed: to void (cancel) an expense,
 * another record is added.
 */
export class SqliteFinance implements FinanceStore {
  readonly #db: Database;
  readonly #insertEntry;
  readonly #insertCount;
  readonly #insertRemoval;
  readonly #insertVendorEntry;
  readonly #voids;
  readonly #latestCount;
  readonly #counts;
  readonly #drawerEvents;
  readonly #entriesForDay;
  readonly #voucherTarget;
  readonly #vendorTarget;
  readonly #statements: FinanceStatements;

  constructor(db: Database) {
    this.#db = db;
    // better-sqlite3 can't bind booleans, so the type asks for `drawer` as 0 or 1.
    this.#insertEntry = db.prepare<[Omit<StoredVoucherEntry, 'drawer'> & { drawer: 0 | 1 }]>(INSERT_ENTRY);
    this.#insertCount = db.prepare<[StoredCashDrawerCount]>(INSERT_COUNT);
    this.#insertRemoval = db.prepare<[StoredCashDrawerRemoval]>(INSERT_REMOVAL);
    this.#insertVendorEntry = db.prepare<[Record<string, string | number | null>]>(INSERT_VENDOR_ENTRY);
    const voidsOf = (target: 'voucher_entry' | 'vendor_entry') => ({
      insert: db.prepare<[FinanceVoid]>(insertVoid(target)),
      standing: db.prepare<[string], Omit<FinanceVoid, 'target'>>(selectStandingVoid(target)),
    });
    this.#voids = { 'voucher-entry': voidsOf('voucher_entry'), 'vendor-entry': voidsOf('vendor_entry') };
    // Of two counts with the same time, the one stored later is taken. Times are compared with
    // `julianday`, so that different UTC offsets don't matter.
    this.#latestCount = db.prepare<[{ labComputerId: string; before: string | null }], DrawerCount>(`
      ${SELECT_COUNTS} WHERE lab_computer_id = :labComputerId
        AND (:before IS NULL OR julianday(counted_at) < julianday(:before))
      ORDER BY julianday(counted_at) DESC, rowid DESC LIMIT 1`);
    this.#counts = db.prepare<[Window], DrawerCount>(
      `${SELECT_COUNTS} WHERE lab_computer_id = :labComputerId AND ${afterAndUpTo('counted_at')} ${COUNTS_OLDEST_FIRST}`,
    );
    // Combines cash payments and refunds, removals, and the entries that went through the drawer
    // and have no void. Movements with the same time are sorted by source and then by storing
    // order, so the result is stable.
    this.#drawerEvents = db.prepare<[Window], DrawerEvent>(DRAWER_EVENTS);
    // There is no filter by computer: the day's entries from all computers stored here are
    // included.
    this.#entriesForDay = db.prepare<[string], EntryRow>(
      `${SELECT_ENTRIES} WHERE voucher_entry.lab_business_day = ? ${ENTRIES_OLDEST_FIRST}`,
    );
    this.#voucherTarget = db.prepare<[string], EntryTarget>(
      'SELECT lab_computer_id AS labComputerId, recorded_at AS at, drawer, vendor_id AS vendorId FROM voucher_entry WHERE id = ?',
    );
    this.#vendorTarget = db.prepare<[string], Pick<StoredVendorEntry, 'labComputerId' | 'at' | 'type'>>(
      'SELECT lab_computer_id AS labComputerId, recorded_at AS at, type FROM vendor_entry WHERE id = ?',
    );
    this.#statements = new FinanceStatements(db);
  }

  addEntry(entry: StoredVoucherEntry): void {
    this.#insertEntry.run({ ...entry, drawer: entry.drawer ? 1 : 0 });
  }

  addVoid(record: FinanceVoid): void {
    // The record also has a `target` field, which the insert has no parameter for. It only chooses
    // the table.
    this.#voids[record.target].insert.run(record);
  }

  addCount(count: StoredCashDrawerCount): void {
    this.#insertCount.run(count);
  }

  addRemoval(removal: StoredCashDrawerRemoval): void {
    this.#insertRemoval.run(removal);
  }

  addVendorEntry(entry: StoredVendorEntry): void {
    const { id, labId, labComputerId, staffId, at, type, vendorId, amountPaise, note } = entry;
    const common = { id, labId, labComputerId, staffId, at, type, vendorId, amountPaise, note };
    // The insert names these parameters for both types of entry, so an opening balance has to give
    // them as null instead of leaving them out.
    const none = { invoiceNumber: null, periodFrom: null, periodTo: null, voucherEntryCategoryId: null, forTests: null };
    if (entry.type === 'vendor-opening-balance') {
      this.#insertVendorEntry.run({ ...common, ...none, labBusinessDay: null, asOf: entry.asOf });
      return;
    }
    // Optional fields become null here, because better-sqlite3 can't bind undefined.
    this.#insertVendorEntry.run({
      ...common,
      labBusinessDay: entry.labBusinessDay,
      asOf: null,
      invoiceNumber: entry.invoiceNumber ?? null,
      periodFrom: entry.periodFrom ?? null,
      periodTo: entry.periodTo ?? null,
      voucherEntryCategoryId: entry.voucherEntryCategoryId ?? null,
      // A missing `forTests` is stored as null, not as false. The server then assumes that the invoice is for tests done by an
      // outside lab.
      forTests: entry.forTests === undefined ? null : Number(entry.forTests),
    });
  }

  /** Whether a record is already stored, for example because it was received before. */
  holds(type: FinanceAggregate, id: string): boolean {
    // `get` returns undefined if there is no such row, so the comparison gives a plain boolean.
    return prepareOnce<[string]>(this.#db, `SELECT 1 FROM ${TABLES[type]} WHERE id = ?`).get(id) !== undefined;
  }

  /**
   * Tells up to when older records of this drawer were removed, or null if that doesn't concern
   * it. Say records before June were removed. A computer that joined in March gets June. One that
   * joined in August gets null, unless a count of its drawer from before August is stored; then it
   * gets June too. An unknown joining time counts as having joined before the removal.
   */
  drawerRemovedBefore(labComputerId: string): string | null {
    const removedBefore = this.removedBefore();
    const joinedAt = getLocalState(this.#db, SET_UP_KEY);
    if (!removedBefore || !joinedAt || Date.parse(joinedAt) < Date.parse(removedBefore)) return removedBefore;
    // Computers that joined before `set_up_at` existed have a later time there. Older counts of their drawer show that.
    return this.lastCount(labComputerId, joinedAt) && removedBefore;
  }

  /**
   * A count exactly at `before` is not included. Without `before`, null is passed, which switches
   * the limit off.
   */
  lastCount(labComputerId: string, before?: string): DrawerCount | null {
    return this.#latestCount.get({ labComputerId, before: before ?? null }) ?? null;
  }

  countsSince(labComputerId: string, after: string | null, upTo: string): DrawerCount[] {
    return this.#counts.all({ labComputerId, after, upTo });
  }

  drawerEventsSince(labComputerId: string, after: string | null, upTo: string): DrawerEvent[] {
    return this.#drawerEvents.all({ labComputerId, after, upTo }).map(event => {
      // The query joins payee and note, as in 'Owner · November'. A payee of spaces with an empty
      // note leaves only spaces, which are trimmed away and become null. The details of other
      // events are returned as stored.
      const ofEntry = event.kind === 'expense' || event.kind === 'income';
      return ofEntry ? { ...event, details: event.details?.trim() || null } : event;
    });
  }

  removedBefore(): string | null {
    return getLocalState(this.#db, REMOVED_BEFORE_KEY);
  }

  missingBefore(): string | null {
    // This calls the imported function of the same name, not the method itself.
    return missingBefore(this.#db);
  }

  entriesForDay(labBusinessDay: string): VoucherEntry[] {
    // Read on each call, so that a newly saved setup is used at once. Voided entries stay in the
    // list, with their reason and time.
    const categories = categoryNames(this.#db);
    return this.#entriesForDay.all(labBusinessDay).map(row => voucherEntryOf(row, categories));
  }

  localStatementRecords(labComputerId: string, from: string, to: string): StatementRecords {
    return this.#statements.records({ kind: 'lab-computer', labComputerId }, from, to);
  }

  localLabStatementRecords(from: string, to: string): StatementRecords {
    return this.#statements.records({ kind: 'lab' }, from, to);
  }

  /**
   * Returns null if the entry is not stored here, which can happen because a void may arrive
   * before its entry.
   */
  voidTarget(target: VoidTargetKind, id: string): VoidTarget | null {
    if (target === 'voucher-entry') {
      const entry = this.#voucherTarget.get(id);
      // The spread comes first, so that the 0 or 1 from the row is replaced by a boolean.
      return entry ? { ...entry, drawer: entry.drawer === 1, opening: false } : null;
    }
    const entry = this.#vendorTarget.get(id);
    if (!entry) return null;
    const opening = entry.type === 'vendor-opening-balance';
    // Vendor entries are reported as not touching the drawer. `vendorId` is null even though the
    // entry has a vendor.
    return { labComputerId: entry.labComputerId, at: entry.at, drawer: false, opening, vendorId: null };
  }

  /**
   * Takes the id of the entry, not of the void. The query doesn't return the target, so it is
   * added to make a complete record.
   */
  voidOf(target: VoidTargetKind, id: string): FinanceVoid | null {
    const standing = this.#voids[target].standing.get(id);
    return standing ? { ...standing, target } : null;
  }
}
