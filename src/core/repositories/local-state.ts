import type Database from 'better-sqlite3-multiple-ciphers';
import { prepareOnce } from './sql.ts';

// The keys of the table `local_state`, which isn't synced. It stores facts for this computer, such as the time of its last sync.
// But the value of `directory_version` is sent to the server together with changes.
export const VERSION_KEY = 'directory_version';
export const SETTINGS_KEY = 'directory_settings';
export const LATEST_SEEN_KEY = 'latest_seen_at';
export const OFFLINE_FAILURES_KEY = 'offline_login_failures';
/**
 * The prefix of several keys in `local_state`, such as "snapshot_revised:catalog". The value of this key says which version of
 * the test catalog is the newest on the server.
 */
export const SNAPSHOT_REVISED_KEY = 'snapshot_revised:';
export const LAST_SYNCED_KEY = 'last_synced_at';
/**
 * The key of the time when somebody last logged in or unlocked the computer. Logins while the sync is overdue don't count.
 * Earlier versions stored the last contact with the server under this key. It keeps its old name, so that the stored time still
 * counts after an update of the application. Otherwise, the update could prevent all logins.
 */
export const LAST_LOGIN_KEY = 'last_contact_at';
/** The key that exists as long as the server refuses this computer because it was retired. */
export const RETIRED_KEY = 'retired';
/** The key of a stored time. Finished work from before that time has been removed from this computer. */
export const REMOVED_BEFORE_KEY = 'removed_before';
/**
 * The key of a stored time. This computer doesn't know which patients visited the lab before that time. The first sync left out
 * that work, or the work was removed before this computer kept the days of removed visits.
 */
export const KNOWN_SINCE_KEY = 'known_since';
export const SET_UP_KEY = 'set_up_at';
export const LETTERHEAD_SPACE_KEY = 'letterhead_space';

export function getLocalState(db: Database, key: string): string | null {
  const row = prepareOnce<[string], { value: string }>(db, 'SELECT value FROM local_state WHERE key = ?').get(key);
  return row?.value ?? null;
}

export function setLocalState(db: Database, key: string, value: string): void {
  prepareOnce<[string, string]>(
    db,
    'INSERT INTO local_state (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value',
  ).run(key, value);
}

export function deleteLocalState(db: Database, key: string): void {
  prepareOnce<[string]>(db, 'DELETE FROM local_state WHERE key = ?').run(key);
}

/**
 * Stores the latest time that this computer has seen. The time never moves back. Otherwise, setting the clock back would allow
 * more days of offline use.
 */
export const advanceLatestSeen = (db: Database, at: string): void => advance(db, LATEST_SEEN_KEY, at);

/**
 * Stores the time before which finished records were deleted from this computer. The time never moves back, because deleted
 * records don't return when the lab decides to keep them for longer.
 */
export const advanceRemovedBefore = (db: Database, at: string): void => advance(db, REMOVED_BEFORE_KEY, at);

/**
 * Returns the time before which finished work is missing on this computer, because it was removed or the first sync left it out.
 * Returns null if nothing is missing.
 */
export function missingBefore(db: Database): string | null {
  const times = [getLocalState(db, REMOVED_BEFORE_KEY), getLocalState(db, KNOWN_SINCE_KEY)].filter(at => at !== null);
  return times.toSorted((a, b) => Date.parse(a) - Date.parse(b)).at(-1) ?? null;
}

function advance(db: Database, key: string, at: string): void {
  const instant = Date.parse(at);
  if (Number.isNaN(instant)) return;
  const held = Date.parse(getLocalState(db, key) ?? '');
  if (Number.isNaN(held) || instant > held) setLocalState(db, key, new Date(instant).toISOString());
}
