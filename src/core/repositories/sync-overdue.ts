import { DAY_MS } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { readSavedLabSettings } from './directory.ts';
import { getLocalState, LAST_LOGIN_KEY, LAST_SYNCED_KEY, setLocalState } from './local-state.ts';

/** Small corrections of this computer's clock can move a stored time this far into the future. */
const CLOCK_ALLOWANCE_MS = 10 * 60_000;

/**
 * Stores the time of a login or unlocking, which shows that this computer is in use. If the sync is already overdue, nothing is
 * stored, so that it stays overdue.
 */
export function noteLogin(db: Database, at: string): void {
  if (!isSyncOverdue(db, new Date(at))) setLocalState(db, LAST_LOGIN_KEY, at);
}

/**
 * Whether both the last sync and the last login are longer ago than the lab's offline days, or lie in the future. Then prices,
 * debts and the invoice code may have changed, and nobody can log in before the next sync is complete. While people use the
 * computer every few days, syncs that fail keep nobody from logging in.
 */
export const isSyncOverdue = (db: Database, now: Date): boolean =>
  isLastSyncOld(db, now) && !isRecent(db, getLocalState(db, LAST_LOGIN_KEY), now);

/** Whether the last complete sync is longer ago than the lab's offline days, or lies in the future. */
export function isLastSyncOld(db: Database, now: Date): boolean {
  const at = getLocalState(db, LAST_SYNCED_KEY);
  return at !== null && !isRecent(db, at, now);
}

function isRecent(db: Database, at: string | null, now: Date): boolean {
  // Unlimited until the lab's settings have arrived.
  const offlineDays = readSavedLabSettings(db)?.offlineDays ?? Number.POSITIVE_INFINITY;
  const agoMs = now.getTime() - Date.parse(at ?? '');
  return agoMs >= -CLOCK_ALLOWANCE_MS && agoMs <= offlineDays * DAY_MS;
}
