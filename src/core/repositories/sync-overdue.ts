import { DAY_MS } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { readSavedLabSettings } from './directory.ts';
import { getLocalState, LAST_CONTACT_BY_SERVER_KEY, LAST_CONTACT_KEY, LAST_SYNCED_KEY, setLocalState } from './local-state.ts';

/** Small corrections of this computer's clock can move a stored time this far into the future. */
const CLOCK_ALLOWANCE_MS = 10 * 60_000;
/** Stored in place of the last contact's time if only a complete sync can end an absence. */
const TOO_LONG_AGO = 'too long ago';

/** Stores the time of a sync. `at` is this computer's time, and `byServer` the server's, or null if it is unknown. */
export function storeLastSync(db: Database, at: string, byServer: string | null): void {
  setLocalState(db, LAST_SYNCED_KEY, at);
  storeContactTimes(db, at, byServer ?? at);
}

/**
 * Stores that the lab's server has responded, although the sync has failed. If the contact before that is too long ago, the sync stays
 * overdue. The server's time decides this, because this computer's clock may be wrong.
 */
export function noteContact(db: Database, at: string, byServer: string | null): void {
  if (byServer !== null) compareWithServerTime(db, byServer);
  const lastContact = readLastContact(db);
  if (lastContact === null) return;
  const wasAbsent = byServer === null ? isSyncOverdue(db, new Date(at)) : !isRecent(db, lastContact.byServer, new Date(byServer));
  if (!wasAbsent) storeContactTimes(db, at, byServer ?? at);
}

/**
 * Makes the sync overdue if the last contact is too long ago by the server's clock. This computer's own clock may be wrong, and hide
 * that the computer was switched off for months.
 */
export function compareWithServerTime(db: Database, byServer: string): void {
  const sinceContactMs = Date.parse(byServer) - Date.parse(readLastContact(db)?.byServer ?? TOO_LONG_AGO);
  if (sinceContactMs > offlineMs(db)) storeContactTimes(db, TOO_LONG_AGO, TOO_LONG_AGO);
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
  const lastContact = readLastContact(db);
  // This computer's clock may have been wrong at the last contact, and right since then. So the server's time also counts.
  return lastContact !== null && !isRecent(db, lastContact.at, now) && !isRecent(db, lastContact.byServer, now);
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
