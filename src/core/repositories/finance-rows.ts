import type { VoucherEntry } from '@orvane/application';
import { namesById } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { readLocalInvoicingSetup } from './snapshots.ts';

/**
 * SQL for the id of the record that voids (cancels) an entry. If several computers voided the entry, the earliest record counts.
 */
export const VOID_THAT_COUNTS = `(
  SELECT id FROM voucher_entry_void WHERE voucher_entry_id = voucher_entry.id ORDER BY julianday(voided_at), id LIMIT 1)`;

export const SELECT_ENTRIES = `
  SELECT voucher_entry.id, kind, voucher_entry.lab_business_day AS labBusinessDay, recorded_at AS recordedAt,
    voucher_entry.lab_computer_id AS labComputerId, category_id AS categoryId, payee, amount_paise AS amountPaise,
    mode_code AS modeCode, drawer, note, vendor_id AS vendorId, standing.reason AS voidReason, standing.voided_at AS voidedAt
  FROM voucher_entry LEFT JOIN voucher_entry_void standing ON standing.id = ${VOID_THAT_COUNTS}`;

export const ENTRIES_OLDEST_FIRST = 'ORDER BY julianday(recorded_at), voucher_entry.rowid';

export type EntryRow = Omit<VoucherEntry, 'categoryName' | 'drawer' | 'void'> & {
  drawer: 0 | 1;
  voidReason: string | null;
  voidedAt: string | null;
};

export function voucherEntryOf(row: EntryRow, categories: ReadonlyMap<string, string>): VoucherEntry {
  const { voidReason, voidedAt, drawer, ...entry } = row;
  return {
    ...entry,
    drawer: drawer === 1,
    categoryName: categories.get(entry.categoryId) ?? '',
    void: voidReason === null || voidedAt === null ? null : { reason: voidReason, at: voidedAt },
  };
}

/** The names of expense and income categories by id, including retired ones. */
export const categoryNames = (db: Database) => namesById(readLocalInvoicingSetup(db)?.voucherEntryCategories);

/** SQL for the person in a column: the staff id, or the name if the person has left. The window only has the names of active staff. */
export const personIn = (column: string): string =>
  `coalesce((SELECT name FROM directory_staff WHERE id = ${column} AND deactivated_at IS NOT NULL), ${column})`;

export const SELECT_COUNTS = `
  SELECT id, lab_computer_id AS labComputerId, counted_at AS at, expected_paise AS expectedPaise,
    counted_paise AS countedPaise, reason, ${personIn('staff_id')} AS countedBy, ${personIn('checked_by_id')} AS checkedBy
  FROM cash_drawer_count`;

export const COUNTS_OLDEST_FIRST = 'ORDER BY julianday(counted_at), rowid';
