/*
 * Builds one SQL text that creates the tables for vouchers, vendor entries and the cash drawer.
 * `index.ts` joins it to the end of the first migration, so `migrate` runs it once, for a database
 * at version 0. Rows are only added: an entry is voided by a row in its `_void` table, since the
 * entry itself can't change. `REMOVAL_OF_OLD_WORK` in `later.ts` later replaces the delete
 * triggers of these tables by name, so it needs the names that `addOnly` gives them here.
 */
import { ACCOUNT, addOnly } from './guards.ts';

/**
 * Makes the table of voids for one kind of entry. `voucher_entry` gives the table
 * `voucher_entry_void`, its column `voucher_entry_id` and the index
 * `voucher_entry_void_voucher_entry`. The column has neither a foreign key nor a UNIQUE rule, so
 * the database accepts a void whose entry isn't stored on this computer, and also several voids of
 * one entry. A void is itself protected by `addOnly`, so a plain update or delete can't take it
 * back.
 */
const voidTable = (target: 'voucher_entry' | 'vendor_entry') => `
  CREATE TABLE ${target}_void (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_computer_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    voided_at TEXT NOT NULL,
    ${target}_id TEXT NOT NULL,
    reason TEXT NOT NULL,
    lab_business_day TEXT NOT NULL
  );
  CREATE INDEX ${target}_void_${target} ON ${target}_void (${target}_id);
  ${addOnly(`${target}_void`, ACCOUNT)}`;

/** The database tables of the office: income and expenses, vendors' invoices, and the cash in the drawers. */
export const FINANCE_TABLES = `
  CREATE TABLE voucher_entry (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_computer_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    recorded_at TEXT NOT NULL,
    kind TEXT NOT NULL CHECK (kind IN ('expense', 'income')),
    lab_business_day TEXT NOT NULL,
    category_id TEXT NOT NULL,
    payee TEXT NOT NULL,
    amount_paise INTEGER NOT NULL CHECK (amount_paise > 0),
    mode_code TEXT NOT NULL,
    drawer INTEGER NOT NULL CHECK (drawer IN (0, 1)),
    note TEXT,
    vendor_id TEXT
  );
  CREATE INDEX voucher_entry_day ON voucher_entry (lab_business_day);
  CREATE INDEX voucher_entry_lab_computer ON voucher_entry (lab_computer_id, drawer);
  ${addOnly('voucher_entry', ACCOUNT)}
  ${voidTable('voucher_entry')}
  ${voidTable('vendor_entry')}

  CREATE TABLE cash_drawer_count (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_computer_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    counted_at TEXT NOT NULL,
    expected_paise INTEGER NOT NULL,
    counted_paise INTEGER NOT NULL,
    reason TEXT,
    checked_by_id TEXT,
    lab_business_day TEXT NOT NULL
  );
  CREATE INDEX cash_drawer_count_lab_computer ON cash_drawer_count (lab_computer_id);
  ${addOnly('cash_drawer_count', ACCOUNT)}

  CREATE TABLE cash_drawer_removal (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_computer_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    removed_at TEXT NOT NULL,
    amount_paise INTEGER NOT NULL CHECK (amount_paise > 0),
    note TEXT,
    lab_business_day TEXT NOT NULL
  );
  CREATE INDEX cash_drawer_removal_lab_computer ON cash_drawer_removal (lab_computer_id);
  ${addOnly('cash_drawer_removal', ACCOUNT)}

  CREATE TABLE vendor_entry (
    id TEXT PRIMARY KEY,
    lab_id TEXT NOT NULL,
    lab_computer_id TEXT NOT NULL,
    staff_id TEXT NOT NULL,
    recorded_at TEXT NOT NULL,
    type TEXT NOT NULL CHECK (type IN ('vendor-invoice', 'vendor-opening-balance')),
    vendor_id TEXT NOT NULL,
    lab_business_day TEXT,
    as_of TEXT,
    amount_paise INTEGER NOT NULL CHECK (amount_paise >= 0),
    note TEXT,
    invoice_number TEXT,
    period_from TEXT,
    period_to TEXT,
    voucher_entry_category_id TEXT,
    for_tests INTEGER CHECK (for_tests IS NULL OR for_tests IN (0, 1)),
    CHECK (
      (type = 'vendor-invoice' AND lab_business_day IS NOT NULL AND as_of IS NULL)
      OR (type = 'vendor-opening-balance' AND as_of IS NOT NULL AND lab_business_day IS NULL)
    )
  );
  ${addOnly('vendor_entry', ACCOUNT)}
`;
