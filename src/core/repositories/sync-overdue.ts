import { DAY_MS } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { readSavedLabSettings } from './directory.ts';
import { getLocalState, LAST_CONTACT_BY_SERVER_KEY, LAST_CONTACT_KEY, LAST_SYNCED_KEY, setLocalState } from './local-state.ts';
import { extendOfflineLogins } from './logins.ts';

/** Small corrections of this computer's clock can move a stored time this far into the future. */
const CLOCK_ALLOWANCE_MS = 10 * 60_000;
/** Stored in place of the last contact's time if the server's clock shows that it is too long ago. */
const TOO_LONG_AGO = 'too long ago';

/** Stores the time of a sync. `at` is this computer's time, and `byServer` the server's, or null if it is unknown. */
export function storeLastSync(db: Database, at: string, byServer: string | null): void {
  setLocalState(db, LAST_SYNCED_KEY, at);
  storeContactTimes(db, at, byServer ?? at);
}

/**
 * Stores that the lab's server has responded, although the sync has failed. If the contact before that is too long ago, the sync stays
 * overdue. One of the two clocks may have jumped since then, so the contact is only too long ago if both say so.
 */
export function noteContact(db: Database, at: string, byServer: string, requiresUpdate: boolean): void {
  const last = readLastContact(db);
  if (last === null) return;
  const wasPresent = isRecent(db, last.at, new Date(at)) || isRecent(db, last.byServer, new Date(byServer));
  if (!wasPresent) return;
  // The stored time of a login is also the earlier one of both clocks.
  if (requiresUpdate) extendOfflineLogins(db, earlier(last.at, last.byServer), earlier(at, byServer));
  storeContactTimes(db, at, byServer);
}

const earlier = (one: string, other: string) => (one < other ? one : other);

/**
 * Makes the sync overdue if the last contact is too long ago by the server's clock. This computer's own clock may be wrong, and hide
 * that the computer was switched off for months.
 */
export function markOverdueByServerTime(db: Database, byServer: string): void {
  const last = readLastContact(db);
  const isTooLongAgo = last !== null && Date.parse(byServer) - Date.parse(last.byServer) > offlineMs(db);
  // The server's time of the last contact stays. If the server's clock was wrong, the next contact ends the supposed absence.
  if (isTooLongAgo) setLocalState(db, LAST_CONTACT_KEY, TOO_LONG_AGO);
}

function storeContactTimes(db: Database, at: string, byServer: string): void {
  setLocalState(db, LAST_CONTACT_KEY, at);
  setLocalState(db, LAST_CONTACT_BY_SERVER_KEY, byServer);
}

/**
 * Whether the last contact with the lab's server is longer ago than the lab's offline days, or lies in the future. Then prices, debts
 * and the invoice code may have changed, and nobody can log in before the next sync is complete.
 */
export function isSyncOverdue(db: Database, now: Date): boolean {
  const last = readLastContact(db);
  if (last === null || last.at === TOO_LONG_AGO) return last !== null;
  // This computer's clock may have been wrong at the last contact, and right since then. So the server's time also counts.
  return !isRecent(db, last.at, now) && !isRecent(db, last.byServer, now);
}

function readLastContact(db: Database): { at: string; byServer: string } | null {
  // Earlier versions of the application stored only the last sync.
  const at = getLocalState(db, LAST_CONTACT_KEY) ?? getLocalState(db, LAST_SYNCED_KEY);
  return at === null ? null : { at, byServer: getLocalState(db, LAST_CONTACT_BY_SERVER_KEY) ?? at };
}

/** Whether the last complete sync is longer ago than the lab's offline days, even if the server has responded since. */
export function isLastSyncOld(db: Database, now: Date): boolean {
  const lastSynced = getLocalState(db, LAST_SYNCED_KEY);
  return isSyncOverdue(db, now) || (lastSynced !== null && !isRecent(db, lastSynced, now));
}

function isRecent(db: Database, at: string, now: Date): boolean {
  const agoMs = now.getTime() - Date.parse(at);
  return agoMs >= -CLOCK_ALLOWANCE_MS && agoMs <= offlineMs(db);
}

/** For how long people can work without contact. Unlimited until the lab's settings have arrived. */
const offlineMs = (db: Database) => (readSavedLabSettings(db)?.offlineDays ?? Number.POSITIVE_INFINITY) * DAY_MS;
