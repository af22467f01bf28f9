import type { DirectoryLimits } from '@orvane/application';
import type { Directory } from '@orvane/contracts';
import { knowsTimeZone, namesById } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { getLocalState, SETTINGS_KEY, setLocalState, VERSION_KEY } from './local-state.ts';
import { prepareOnce } from './sql.ts';

/** The default number of months for which this computer keeps closed work, such as finished and paid invoices. */
const DEFAULT_KEEP_MONTHS = 6;

/** Replaces the stored staff list and lab settings, unless this version is already stored. */
export function saveDirectory(db: Database, { version, staff, settings }: Directory): void {
  if (storedDirectoryVersion(db) === version) return;
  const insert = prepareOnce<[string, string, string | null, string, number, number | null]>(
    db,
    `INSERT INTO directory_staff (id, name, deactivated_at, permissions, discount_limit_bp, refund_limit_paise)
     VALUES (?, ?, ?, ?, ?, ?)`,
  );
  db.transaction(() => {
    prepareOnce(db, 'DELETE FROM directory_staff').run();
    for (const { id, name, deactivatedAt, permissions, discountLimitBp = 0, refundLimitPaise = 0 } of staff) {
      insert.run(id, name, deactivatedAt, JSON.stringify(permissions), discountLimitBp, refundLimitPaise);
    }
    setLocalState(db, SETTINGS_KEY, JSON.stringify(settings));
    setLocalState(db, VERSION_KEY, version);
  })();
}

export const storedDirectoryVersion = (db: Database) => getLocalState(db, VERSION_KEY);

/** The lab's settings, which arrive together with the staff list. Null before the first list has arrived. */
export function readSavedLabSettings(db: Database): Directory['settings'] | null {
  const text = getLocalState(db, SETTINGS_KEY);
  return text === null ? null : JSON.parse(text);
}

/** The names of the features that are switched on for the lab. */
export function savedLabFeatures(db: Database): string[] {
  const features: unknown = readSavedLabSettings(db)?.features;
  return Array.isArray(features) ? features.filter(feature => typeof feature === 'string') : [];
}

/** A staff member's discount and refund limits, or null if they are not on the staff list. */
export function directoryLimits(db: Database, staffId: string): DirectoryLimits | null {
  const limits = prepareOnce<[string], DirectoryLimits>(
    db,
    'SELECT discount_limit_bp AS discountLimitBp, refund_limit_paise AS refundLimitPaise FROM directory_staff WHERE id = ?',
  ).get(staffId);
  return limits ?? null;
}

/**
 * Returns null if the lab's time zone is unknown or not supported by this computer. An unsupported time zone would break every
 * list and payment.
 */
export function directoryTimeZone(db: Database): string | null {
  const timeZone = readSavedLabSettings(db)?.timeZone;
  return timeZone && knowsTimeZone(timeZone) ? timeZone : null;
}

/** After this percentage of its target time, a test counts as at risk of being late. */
export function directorySloAtRiskPercent(db: Database): number | null {
  const percent = readSavedLabSettings(db)?.sloAtRiskPercent;
  return Number.isInteger(percent) ? (percent ?? null) : null;
}

/**
 * The number of months for which this computer keeps finished work, such as paid invoices. Null means that nothing is removed.
 */
export function directoryKeepMonths(db: Database): number | null {
  const months = readSavedLabSettings(db)?.keepMonths;
  if (months === null) return null;
  return months !== undefined && Number.isInteger(months) && months > 0 ? months : DEFAULT_KEEP_MONTHS;
}

export function directoryStaff(db: Database): { id: string; name: string }[] {
  return prepareOnce<[], { id: string; name: string }>(
    db,
    'SELECT id, name FROM directory_staff WHERE deactivated_at IS NULL ORDER BY name COLLATE NOCASE, id',
  ).all();
}

/** The names of staff by id. Ids that are not on the staff list are left out. */
export function directoryNames(db: Database, ids: readonly string[]): ReadonlyMap<string, string> {
  if (ids.length === 0) return new Map();
  const rows = prepareOnce<[string], { id: string; name: string }>(
    db,
    'SELECT id, name FROM directory_staff WHERE id IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify([...new Set(ids)]));
  return namesById(rows);
}
