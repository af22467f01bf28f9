/*
 * Runs the real migration scripts on an empty database in memory and checks both the resulting
 * schema and what happens to stored rows. Most tests stop at an older version with `upTo`, insert
 * rows in the shape of that version, and then let `migrate` do the rest. A version is the number
 * of scripts that have run, so a new script at the end of `MIGRATIONS` leaves the numbers used
 * here valid.
 */
import Database from 'better-sqlite3-multiple-ciphers';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { MIGRATIONS, migrate } from './index.ts';

let db: Database;
beforeEach(() => {
  db = new Database(':memory:');
  // `migrate` switches this setting off and then restores the value it found. Starting with ON
  // lets the tests see that it comes back.
  db.pragma('foreign_keys = ON');
});
afterEach(() => db.close());

const version = () => db.pragma('user_version', { simple: true });
/**
 * Leaves the database at version `count`, so that a later `migrate(db)` goes on with the script at
 * index `count`. After `upTo(2)`, the next one is `SEVERAL_ORDERS_OF_AN_INVOICE`.
 */
const upTo = (count: number) => migrate(db, MIGRATIONS.slice(0, count));
/**
 * Leaves out SQLite's own objects, such as `sqlite_sequence` and the automatic indexes behind
 * UNIQUE and PRIMARY KEY. A lost UNIQUE rule would therefore not show in these lists.
 */
const names = (type: string) =>
  db
    .prepare<[string], { name: string }>(
      "SELECT name FROM sqlite_schema WHERE type = ? AND name NOT LIKE 'sqlite_%' ORDER BY name",
    )
    .all(type)
    .map(({ name }) => name);

test('a new database gets every table, index and trigger', () => {
  migrate(db);
  expect(version()).toBe(MIGRATIONS.length);
  // `patient_order_next` must not appear: it exists only while `patient_order` is rebuilt.
  expect(names('table')).toMatchInlineSnapshot(`
    [
      "audit_outbox",
      "cash_drawer_count",
      "cash_drawer_removal",
      "catalog_snapshot",
      "directory_staff",
      "flag",
      "flag_settlement",
      "holding_removal",
      "invoicing_setup_snapshot",
      "lab_computer_identity",
      "lab_patient_invoice_closed",
      "lab_test",
      "lab_test_chain_choice",
      "lab_test_log",
      "local_login",
      "local_state",
      "outbox",
      "outbox_unit",
      "patient",
      "patient_earlier_result",
      "patient_earlier_results_fetched",
      "patient_invoice",
      "patient_invoice_counter",
      "patient_invoice_event",
      "patient_invoice_handover",
      "patient_invoice_item",
      "patient_invoice_report_asset",
      "patient_order",
      "patient_removed_visits",
      "record_wanted",
      "report_setup",
      "sync_conflict",
      "sync_state",
      "vendor_entry",
      "vendor_entry_void",
      "voucher_entry",
      "voucher_entry_void",
    ]
  `);
  expect(names('index')).toMatchInlineSnapshot(`
    [
      "cash_drawer_count_lab_computer",
      "cash_drawer_removal_lab_computer",
      "flag_record",
      "flag_settlement_flag",
      "lab_test_chain_choice_lab_test",
      "lab_test_log_test",
      "lab_test_test",
      "patient_invoice_day",
      "patient_invoice_event_lab_computer",
      "patient_invoice_event_patient_invoice",
      "patient_invoice_event_type",
      "patient_invoice_handover_patient_invoice",
      "patient_invoice_number",
      "patient_invoice_patient",
      "patient_invoice_placed",
      "patient_order_patient_invoice",
      "vendor_entry_void_vendor_entry",
      "voucher_entry_day",
      "voucher_entry_lab_computer",
      "voucher_entry_void_voucher_entry",
    ]
  `);
  // Dropping the old `patient_order` also dropped its triggers, so their names here show that they
  // were created again. The names don't show whether a `_no_delete` trigger has the condition on
  // `holding_removal`.
  expect(names('trigger')).toMatchInlineSnapshot(`
    [
      "cash_drawer_count_no_delete",
      "cash_drawer_count_no_update",
      "cash_drawer_removal_no_delete",
      "cash_drawer_removal_no_update",
      "flag_no_delete",
      "flag_no_update",
      "flag_settlement_no_delete",
      "flag_settlement_no_update",
      "lab_patient_invoice_closed_chain_choice",
      "lab_patient_invoice_closed_money",
      "lab_patient_invoice_closed_order",
      "lab_patient_invoice_closed_outbox_delete",
      "lab_patient_invoice_closed_outbox_update",
      "lab_patient_invoice_closed_patient_invoice_handover",
      "lab_patient_invoice_closed_record",
      "lab_test_chain_choice_no_delete",
      "lab_test_chain_choice_no_update",
      "lab_test_log_no_delete",
      "lab_test_log_no_update",
      "lab_test_no_delete",
      "lab_test_no_update",
      "patient_invoice_event_no_delete",
      "patient_invoice_event_no_update",
      "patient_invoice_handover_no_delete",
      "patient_invoice_handover_no_update",
      "patient_invoice_item_no_delete",
      "patient_invoice_item_no_update",
      "patient_invoice_no_delete",
      "patient_invoice_no_update",
      "patient_invoice_report_asset_no_delete",
      "patient_invoice_report_asset_no_update",
      "patient_order_no_delete",
      "patient_order_no_update",
      "vendor_entry_no_delete",
      "vendor_entry_no_update",
      "vendor_entry_void_no_delete",
      "vendor_entry_void_no_update",
      "voucher_entry_no_delete",
      "voucher_entry_no_update",
      "voucher_entry_void_no_delete",
      "voucher_entry_void_no_update",
    ]
  `);
  expect(db.pragma('foreign_keys', { simple: true })).toBe(1);
});

test('orders are kept by the migration that allows several orders for an invoice', () => {
  upTo(2);
  const order = (id: string, invoice: string) =>
    db
      .prepare(`INSERT INTO patient_order VALUES (?, 'lab', 'pc', 'asha', '2026-11-08T09:00:00Z', ?, '2026-11-08', NULL)`)
      .run(id, invoice);
  // The ids are in reverse alphabetical order on purpose. The migration must copy rows in the
  // order of `rowid`, so `z` has to stay before `a`.
  order('z', 'invoice-1');
  order('a', 'invoice-2');
  // This test refers to order `z` while its table is dropped and rebuilt. That works only because
  // `migrate` has switched foreign keys off, and the check afterwards must find the order again.
  db.exec(`INSERT INTO lab_test VALUES ('t', 'z', 0, 'item', 'routine', 'sugar', '{}', 'here', NULL)`);
  expect(() => order('b', 'invoice-1')).toThrow('UNIQUE');

  migrate(db);
  expect(db.prepare('SELECT id FROM patient_order ORDER BY rowid').all()).toEqual([{ id: 'z' }, { id: 'a' }]);
  // The new order should remove this mark, which proves that the reopening trigger exists on the
  // rebuilt table.
  db.exec(`INSERT INTO lab_patient_invoice_closed VALUES ('invoice-1')`);
  order('b', 'invoice-1');
  expect(db.prepare('SELECT * FROM lab_patient_invoice_closed').all()).toEqual([]);
  // The foreign key of `lab_test` must still point to `patient_order` after the rename, and must
  // be enforced again.
  expect(() =>
    db.exec(`INSERT INTO lab_test VALUES ('u', 'nowhere', 0, 'item', 'routine', 'sugar', '{}', 'here', NULL)`),
  ).toThrow('FOREIGN KEY');
  // `holding_removal` is empty, so deletes are still refused at the newest version.
  expect(() => db.exec(`DELETE FROM patient_order`)).toThrow('LAB_TEST_LOG_IMMUTABLE');
});

test.each([
  [{ last_synced_at: 'monday' }, 'monday'],
  [{ last_synced_at: 'monday', set_up_at: 'sunday' }, 'sunday'],
  [{}, undefined],
])('a computer with the local state %j counts as set up since %s', (held, since) => {
  // Stops just before `SET_UP_MARK`, the seventh script. It uses INSERT OR IGNORE, so an existing
  // `set_up_at` wins, and without `last_synced_at` there is no row to add.
  upTo(6);
  for (const [key, value] of Object.entries(held)) db.prepare('INSERT INTO local_state VALUES (?, ?)').run(key, value);
  migrate(db);
  expect(db.prepare("SELECT value FROM local_state WHERE key = 'set_up_at'").get()).toEqual(since && { value: since });
});

// The months are counted back from 8 November: 3 give 8 August. A value of 0 or a missing setting
// counts as 6, which gives 8 May. With null there is no limit, so only `removed_before` can give a
// time. If both times exist, the later one wins: 8 May, not 1 May.
test.each([
  [{ directory_settings: '{"keepMonths":3}' }, '2026-08-08T09:00:00.000Z'],
  [{ directory_settings: '{"keepMonths":0}' }, '2026-05-08T09:00:00.000Z'],
  [{ directory_settings: '{"keepMonths":null}' }, undefined],
  [{ directory_settings: '{"keepMonths":null}', removed_before: '2026-07-01T00:00:00.000Z' }, '2026-07-01T00:00:00.000Z'],
  [{ removed_before: '2026-05-01T00:00:00.000Z' }, '2026-05-08T09:00:00.000Z'],
])('a computer set up on 8 November with the local state %j knows all visits since %s', (held, since) => {
  upTo(9);
  const insert = db.prepare('INSERT INTO local_state VALUES (?, ?)');
  for (const state of Object.entries({ set_up_at: '2026-11-08T09:00:00.000Z', ...held })) insert.run(...state);
  migrate(db);
  expect(db.prepare("SELECT value FROM local_state WHERE key = 'known_since'").pluck().get()).toBe(since);
});

test('if the clock was a year ahead when a computer was set up, the last online login says since when it knows all visits', () => {
  upTo(9);
  // The latest login, 8 December 2026, is earlier than the wrong `set_up_at`, so it is used, and 6
  // months before it is 8 June. The earlier login would have given 8 May.
  db.exec(`
    INSERT INTO local_state VALUES ('set_up_at', '2027-11-08T09:00:00.000Z');
    INSERT INTO local_login (staff_id, username, password_hash, last_online_login_at) VALUES
      ('asha', 'asha', '', '2026-11-08T09:00:00.000Z'), ('binu', 'binu', '', '2026-12-08T09:00:00.000Z')`);
  migrate(db);
  expect(db.prepare("SELECT value FROM local_state WHERE key = 'known_since'").pluck().get()).toBe('2026-06-08T09:00:00.000Z');
});

// The same script runs as the eighth and the ninth step. From version 7 both runs see these names,
// from version 8 only the second.
test.each([7, 8])(
  'after a migration from version %i, names are searched without invisible characters and double spaces',
  held => {
    upTo(held);
    const insert = db.prepare(`INSERT INTO patient VALUES (?, 'lab', 1, ?, ?, 'other', 1980, NULL, NULL, NULL, NULL)`);
    // Each pair is a name and its stored search name. In the fourth, the accent can join its
    // letter only once the invisible mark between them is gone. In the fifth, the joiner U+200D is
    // part of how the last letter is written, so it can't simply be dropped.
    const saved = [
      ['Meera Nair', 'Meera Nair'],
      ['\u2068Meera\u2069', '\u2068Meera\u2069'],
      ['\u200EJose\u0301', '\u200EJosé'],
      ['Jose\u200F\u0301', 'Jose\u200F\u0301'],
      ['\u202Aഅവന\u0D4D\u200D\u202C', '\u202Aഅവൻ\u202C'],
      ['Biju  Nair', 'Biju  Nair'],
    ];
    for (const [n, names] of saved.entries()) insert.run(`p${n}`, ...names);
    migrate(db);
    const searched = db.prepare('SELECT search_name FROM patient ORDER BY rowid').pluck().all();
    expect(searched).toEqual(['Meera Nair', 'Meera', 'José', 'José', 'അവൻ', 'Biju Nair']);
  },
);

test('earlier results without the time of their invoice have the time of their release, and are fetched again', () => {
  upTo(10);
  // The six values fit the columns of version 10 only: `unit` has just been added, and `placed_at`
  // comes with the next script.
  db.exec(`
    INSERT INTO patient_earlier_result VALUES ('ravi', 'sugar', 'GLU', '90', '2026-03-01T09:00:00.000Z', NULL);
    INSERT INTO patient_earlier_results_fetched VALUES ('ravi')`);
  migrate(db);
  expect(db.prepare('SELECT placed_at FROM patient_earlier_result').pluck().all()).toEqual(['2026-03-01T09:00:00.000Z']);
  expect(db.prepare('SELECT * FROM patient_earlier_results_fetched').all()).toEqual([]);
});

test('a database of a newer version is refused and left unchanged', () => {
  const supported = MIGRATIONS.length;
  const newer = supported + 1;
  // Only the number is raised, so the empty list of tables below shows that no script ran before
  // the refusal.
  db.pragma(`user_version = ${newer}`);
  expect(() => migrate(db)).toThrow(`Database schema version ${newer} is newer than the supported version ${supported}`);
  expect([version(), names('table')]).toEqual([newer, []]);
});

test('a migration step that fails is rolled back, and the steps before it stay', () => {
  // Foreign keys are off while a step runs, so this insert itself succeeds. Only the check at the
  // end of the step finds that parent 1 doesn't exist.
  const breaking = 'INSERT INTO child VALUES (1)';
  const steps = ['CREATE TABLE parent (id INTEGER PRIMARY KEY); CREATE TABLE child (parent REFERENCES parent)', breaking];
  expect(() => migrate(db, steps)).toThrow('Migration 2 broke a foreign key');
  // The call before this one left version 1, so the first step is skipped here. The table `extra`
  // is created before the statement that fails, and must disappear with the rollback.
  expect(() => migrate(db, [...steps.slice(0, 1), 'CREATE TABLE extra (id); SELECT nonsense'])).toThrow('no such column');
  expect([version(), names('table')]).toEqual([1, ['child', 'parent']]);
  expect(db.prepare('SELECT * FROM child').all()).toEqual([]);
  // The setting must come back even though both calls threw an error.
  expect(db.pragma('foreign_keys', { simple: true })).toBe(1);
});
