import { DAY_MS } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { readSavedLabSettings } from './directory.ts';
import { getLocalState, LAST_SYNCED_BY_SERVER_KEY, LAST_SYNCED_KEY } from './local-state.ts';

/** Small corrections of this computer's clock can move the last sync this far into the future. */
const CLOCK_ALLOWANCE_MS = 10 * 60_000;

/**
 * Whether the last sync is longer ago than the lab's offline days, or lies in the future. Then prices, debts and the invoice code
 * may have changed, and nobody may work before the next sync.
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
