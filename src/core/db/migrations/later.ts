import { INVOICE_OF_NEW_TEST_RECORD, PATIENT_ORDER_TRIGGERS, reopeningTrigger } from './base-laboratory.ts';
import { ACCOUNT, addOnly, allowDeletesDuringRemoval, FLAG, LAB, MONEY } from './guards.ts';

/**
 * Adds `unit_id` to the outbox. Changes made by one command share a `unit_id`, and the server accepts all of them or none.
 * `revisions` stores which versions of the lab's setup the computer had when the command ran.
 */
export const OUTBOX_UNITS = `
  ALTER TABLE outbox ADD COLUMN unit_id TEXT;
  CREATE TABLE outbox_unit (
    id TEXT PRIMARY KEY,
    revisions TEXT NOT NULL CHECK (json_valid(revisions))
  );
`;

// Triggers of other tables use `patient_order`, which is missing between DROP and RENAME. Without `legacy_alter_table`, SQLite
// would therefore refuse to rename the new table.
export const SEVERAL_ORDERS_OF_AN_INVOICE = `
  ALTER TABLE outbox ADD COLUMN turned_away_app_version TEXT;

  PRAGMA legacy_alter_table = ON;
  CREATE TABLE patient_order_next (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_computer_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    opened_at TEXT NOT NULL,
    patient_invoice_id TEXT NOT NULL,
    lab_business_day TEXT NOT NULL,
    patient TEXT CHECK (patient IS NULL OR json_valid(patient))
  );
  INSERT INTO patient_order_next
    SELECT id, lab_id, lab_computer_id, staff_id, opened_at, patient_invoice_id, lab_business_day, patient
    FROM patient_order ORDER BY rowid;
  DROP TABLE patient_order;
  ALTER TABLE patient_order_next RENAME TO patient_order;
  PRAGMA legacy_alter_table = OFF;
  CREATE INDEX patient_order_patient_invoice ON patient_order (patient_invoice_id);
  ${PATIENT_ORDER_TRIGGERS}
`;

export const FLAGS = `
  CREATE TABLE flag (
    id TEXT PRIMARY KEY,
    code TEXT NOT NULL,
    area TEXT NOT NULL,
    aggregate_type TEXT NOT NULL,
    aggregate_id TEXT NOT NULL,
    unit_id TEXT,
    detail TEXT NOT NULL CHECK (json_valid(detail)),
    raised_at TEXT NOT NULL
  );
  CREATE INDEX flag_record ON flag (aggregate_type, aggregate_id);
  ${addOnly('flag', FLAG)}

  CREATE TABLE flag_settlement (
    id TEXT PRIMARY KEY,
    flag_id TEXT NOT NULL,
    staff_id TEXT,
    note TEXT NOT NULL,
    settled_at TEXT NOT NULL,
    permitted INTEGER CHECK (permitted IS NULL OR permitted IN (0, 1))
  );
  CREATE INDEX flag_settlement_flag ON flag_settlement (flag_id);
  ${addOnly('flag_settlement', FLAG)}
`;

/** If two computers worked on the same test, somebody chooses whose work counts. This table stores the choices. */
export const CHAIN_CHOICES = `
  CREATE TABLE lab_test_chain_choice (
    id TEXT PRIMARY KEY,
    lab_test_id TEXT NOT NULL,
    chosen_head_id TEXT NOT NULL,
    superseded_head_ids TEXT NOT NULL CHECK (json_valid(superseded_head_ids)),
    staff_id TEXT,
    chosen_at TEXT NOT NULL
  );
  CREATE INDEX lab_test_chain_choice_lab_test ON lab_test_chain_choice (lab_test_id);
  ${addOnly('lab_test_chain_choice', LAB)}
  ${reopeningTrigger('chain_choice', 'lab_test_chain_choice', INVOICE_OF_NEW_TEST_RECORD)}
`;

const REMOVABLE: readonly (readonly [table: string, code: string])[] = [
  ['patient_invoice', MONEY],
  ['patient_invoice_item', MONEY],
  ['patient_invoice_event', MONEY],
  ['patient_order', LAB],
  ['lab_test', LAB],
  ['lab_test_log', LAB],
  ['patient_invoice_handover', LAB],
  ['lab_test_chain_choice', LAB],
  ['voucher_entry', ACCOUNT],
  ['voucher_entry_void', ACCOUNT],
  ['vendor_entry', ACCOUNT],
  ['vendor_entry_void', ACCOUNT],
  ['cash_drawer_count', ACCOUNT],
  ['cash_drawer_removal', ACCOUNT],
  ['flag', FLAG],
  ['flag_settlement', FLAG],
];

/**
 * Allows old finished records, such as paid invoices, to be deleted from this computer, but only while `holding_removal` has a
 * row. `record_wanted` lists records that must be downloaded again, for example because a new payment belongs to a deleted
 * invoice.
 */
export const REMOVAL_OF_OLD_WORK = `
  CREATE TABLE holding_removal (
    one INTEGER PRIMARY KEY CHECK (one = 1)
  );
  ${REMOVABLE.map(([table, code]) => allowDeletesDuringRemoval(table, code)).join('')}
  CREATE TABLE record_wanted (
    aggregate_type TEXT NOT NULL,
    aggregate_id TEXT NOT NULL,
    noted_at TEXT NOT NULL,
    PRIMARY KEY (aggregate_type, aggregate_id)
  );
  CREATE TABLE patient_earlier_result (
    patient_id TEXT NOT NULL,
    test_id TEXT NOT NULL,
    code TEXT NOT NULL,
    value TEXT NOT NULL,
    released_at TEXT NOT NULL,
    PRIMARY KEY (patient_id, test_id, code)
  );
`;

// Marks a computer as set up if it synced before `set_up_at` existed. Such a computer already has a copy of the lab's records.
export const SET_UP_MARK = `
  INSERT OR IGNORE INTO local_state (key, value)
    SELECT 'set_up_at', value FROM local_state WHERE key = 'last_synced_at';
`;

/** Updates the stored search names of patients: `searchForm` now removes invisible characters and repeated spaces. */
export const SEARCH_NAMES_WITHOUT_SIGNS = `
  UPDATE patient SET search_name = search_form(name) WHERE search_name <> search_form(name);
`;

/**
 * Old visits may be only on the server. This adds what a computer must know about them:
 *
 * - `known_since`: the time since which this computer knows of all visits. Its first sync left out older ones, or they were
 *   removed from it before this migration. `directoryKeepMonths` reads the same setting, `keepMonths`. `set_up_at` may be in the
 *   future, if this computer's clock was wrong. The last online login has the server's time, and was later than the first sync.
 * - `patient_earlier_results_fetched`: the patients whose earlier results were fetched from the server.
 * - `patient_removed_visits`: the days of each patient's first and last visit that were removed from this computer after this
 *   migration.
 */
export const VISITS_ONLY_ON_SERVER = `
  INSERT OR IGNORE INTO local_state (key, value)
    SELECT 'known_since', strftime('%Y-%m-%dT%H:%M:%fZ', max(since)) FROM (
      SELECT julianday(min(julianday(value), ifnull(online, julianday(value))), '-' || months || ' months') AS since
      FROM local_state, (SELECT max(julianday(last_online_login_at)) AS online FROM local_login), (
        SELECT CASE
          WHEN json_type(settings, '$.keepMonths') = 'null' THEN NULL
          WHEN json_type(settings, '$.keepMonths') = 'integer' AND settings ->> '$.keepMonths' > 0 THEN settings ->> '$.keepMonths'
          ELSE 6 END AS months
        FROM (SELECT (SELECT value FROM local_state WHERE key = 'directory_settings') AS settings))
      WHERE key = 'set_up_at'
      UNION ALL SELECT julianday(value) FROM local_state WHERE key = 'removed_before')
    HAVING max(since) IS NOT NULL;

  ALTER TABLE patient_earlier_result ADD COLUMN unit TEXT;
  CREATE TABLE patient_earlier_results_fetched (
    patient_id TEXT PRIMARY KEY
  ) WITHOUT ROWID;
  CREATE TABLE patient_removed_visits (
    patient_id TEXT PRIMARY KEY,
    first_day TEXT NOT NULL,
    last_day TEXT NOT NULL
  ) WITHOUT ROWID;
`;

/**
 * Stores when the invoice of each earlier result was placed. Results that were fetched before don't have this time, so they are
 * fetched again. Until then, the time of their release is used.
 */
export const INVOICE_TIME_OF_EARLIER_RESULTS = `
  ALTER TABLE patient_earlier_result ADD COLUMN placed_at TEXT;
  UPDATE patient_earlier_result SET placed_at = released_at;
  DELETE FROM patient_earlier_results_fetched;
`;
