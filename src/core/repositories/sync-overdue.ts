import { DAY_MS } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { readSavedLabSettings } from './directory.ts';
import { getLocalState, LAST_SYNCED_BY_SERVER_KEY, LAST_SYNCED_KEY, setLocalState } from './local-state.ts';

/** Small corrections of this computer's clock can move the last sync this far into the future. */
const CLOCK_ALLOWANCE_MS = 10 * 60_000;

/** Stores the time of a sync. `at` is this computer's time, and `byServer` the server's, or null if it is unknown. */
export function storeLastSync(db: Database, at: string, byServer: string | null): void {
  setLocalState(db, LAST_SYNCED_KEY, at);
  setLocalState(db, LAST_SYNCED_BY_SERVER_KEY, byServer ?? at);
}

/**
 * Whether the last sync is longer ago than the lab's offline days, or lies in the future. Then prices, debts and the invoice code
 * may have changed, and nobody can log in before the next sync is complete.
 */
export function isSyncOverdue(db: Database, now: Date): boolean {
  const offlineDays = readSavedLabSettings(db)?.offlineDays;
  // This computer's clock may have been wrong at the last sync, and right since then. So the server's time of that sync also counts.
  const times = [LAST_SYNCED_KEY, LAST_SYNCED_BY_SERVER_KEY].flatMap(key => getLocalState(db, key) ?? []);
  if (offlineDays === undefined || times.length === 0) return false;
  const isRecent = (at: string) => {
    const agoMs = now.getTime() - Date.parse(at);
    return agoMs >= -CLOCK_ALLOWANCE_MS && agoMs <= offlineDays * DAY_MS;
  };
  return !times.some(isRecent);
}
