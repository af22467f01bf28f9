/*
 * Builds the SQL for the outbox, sync state, logins, audit entries and setup copies. It must come
 * first in the first migration, because the laboratory script puts triggers on `outbox`. Most rows
 * here may change; only `patient_invoice_report_asset` is add-only. AUTOINCREMENT means that a
 * `seq` isn't used again after its row is deleted, so later entries get higher numbers. Later
 * migrations read `local_state` by key, for example `last_synced_at`.
 */
import { addOnly, LAB } from './guards.ts';

/**
 * The key can only be 1, so the table holds one row at most, and a newer copy has to replace it
 * rather than be added. The type of `revision` decides how revisions compare: as TEXT, '10' sorts
 * before '9', so such revisions suit a test for equality but not for order.
 */
const snapshotTable = (name: string, revision: 'TEXT' | 'INTEGER') => `
  CREATE TABLE ${name} (
    only_row INTEGER PRIMARY KEY CHECK (only_row = 1),
    revision ${revision} NOT NULL,
    body TEXT NOT NULL CHECK (json_valid(body))
  );`;

/** The tables for changes waiting to be sent to the server, this computer's identity, and its copy of the lab's setup. */
export const STORE_TABLES = `
  CREATE TABLE outbox (
    seq INTEGER PRIMARY KEY AUTOINCREMENT,
    entry TEXT NOT NULL CHECK (json_valid(entry)),
    status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'conflicted', 'refused')),
    reason TEXT
  );
  CREATE TABLE sync_state (
    key TEXT PRIMARY KEY,
    value TEXT NOT NULL
  );
  CREATE TABLE sync_conflict (
    id TEXT PRIMARY KEY,
    entry TEXT NOT NULL CHECK (json_valid(entry)),
    current_state TEXT NOT NULL CHECK (json_valid(current_state)),
    created_at TEXT NOT NULL
  );
  CREATE TABLE lab_computer_identity (
    only_row INTEGER NOT NULL DEFAULT 1 UNIQUE CHECK (only_row = 1),
    lab_computer_id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_name TEXT NOT NULL,
    lab_computer_token TEXT NOT NULL
  );
  CREATE TABLE directory_staff (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    deactivated_at TEXT,
    permissions TEXT NOT NULL CHECK (json_valid(permissions)),
    discount_limit_bp INTEGER NOT NULL DEFAULT 0,
    refund_limit_paise INTEGER DEFAULT 0
  );
  CREATE TABLE local_login (
    staff_id TEXT PRIMARY KEY,
    username TEXT NOT NULL UNIQUE CHECK (username = lower(username)),
    password_hash TEXT NOT NULL,
    pin_hash TEXT,
    pin_failures INTEGER NOT NULL DEFAULT 0,
    last_online_login_at TEXT NOT NULL,
    password_failures INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE local_state (
    key TEXT PRIMARY KEY,
    value TEXT NOT NULL
  );
  CREATE TABLE audit_outbox (
    seq INTEGER PRIMARY KEY AUTOINCREMENT,
    id TEXT NOT NULL UNIQUE,
    action TEXT NOT NULL,
    actor_id TEXT,
    occurred_at TEXT NOT NULL,
    target_id TEXT,
    before TEXT CHECK (before IS NULL OR json_valid(before)),
    after TEXT CHECK (after IS NULL OR json_valid(after)),
    reason TEXT
  );
  ${snapshotTable('catalog_snapshot', 'TEXT')}
  ${snapshotTable('invoicing_setup_snapshot', 'INTEGER')}
  ${snapshotTable('report_setup', 'TEXT')}
  CREATE TABLE patient_invoice_report_asset (
    id TEXT PRIMARY KEY,
    content_type TEXT NOT NULL,
    bytes BLOB NOT NULL
  );
  ${addOnly('patient_invoice_report_asset', LAB)}
`;
