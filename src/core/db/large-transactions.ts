// Writes of many megabytes in one transaction, without holding up the back end at their end. A commit writes all changed
// pages that are still in memory, waits for the disk, and then folds the log into the database: seconds in one go.
import { statSync } from 'node:fs';
import { Worker } from 'node:worker_threads';
import type Database from 'better-sqlite3-multiple-ciphers';

/** From this size on the log is folded in on a thread of its own. */
const LARGE_LOG_BYTES = 16 * 1024 * 1024;
/** In KiB, as SQLite counts below zero: what doesn't fit goes to the log while the work is under way. */
const CACHE_SIZE = -2000;
/** SQLite's own: a commit that leaves the log this long, in pages, folds it into the database. */
const LOG_PAGES = 1000;

interface OpenedDatabase {
  path: string;
  key: Uint8Array;
}

/** What a second connection to each database needs. */
const opened = new WeakMap<Database, OpenedDatabase>();

/** Makes the database known here, so that its log can be folded in on a thread of its own. */
export const rememberOpened = (db: Database, how: OpenedDatabase): void => void opened.set(db, how);

/** Runs work of any size inside the transaction that is open, and leaves little for its commit. */
export async function writeMuch(db: Database, work: () => Promise<void>): Promise<void> {
  const cacheSize = db.pragma('cache_size', { simple: true });
  db.pragma(`cache_size = ${CACHE_SIZE}`);
  try {
    await work();
    if (logBytes(db) >= LARGE_LOG_BYTES) db.pragma('wal_autocheckpoint = 0');
  } finally {
    db.pragma(`cache_size = ${cacheSize}`);
  }
}

/** After the commit of `writeMuch`: folds a large log into the database while the back end goes on. */
export async function foldLargeLog(db: Database): Promise<void> {
  const how = opened.get(db);
  if (!how || db.pragma('wal_autocheckpoint', { simple: true }) !== 0) return;
  const thread = new Worker(new URL('./checkpoint-thread.ts', import.meta.url), { workerData: how });
  await new Promise<void>(resolve => {
    // When it fails, the next commit folds the log in, as it always does.
    thread.once('error', () => resolve());
    thread.once('exit', () => resolve());
  });
  if (db.open) db.pragma(`wal_autocheckpoint = ${LOG_PAGES}`);
}

function logBytes(db: Database): number {
  const path = opened.get(db)?.path;
  return (path && statSync(`${path}-wal`, { throwIfNoEntry: false })?.size) || 0;
}
