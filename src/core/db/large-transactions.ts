// Writes of many megabytes in one transaction, without holding up the back end at their end. Left alone, a commit writes all
// changed pages that are still in memory, waits for the disk, and folds the log into the database: a second in one go.
import { statSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { Worker } from 'node:worker_threads';
import type Database from 'better-sqlite3-multiple-ciphers';
import { Breaks } from '../long-work.ts';

const MEGABYTE = 1024 * 1024;

/** From this size on the log is folded in on a thread of its own. */
const LARGE_LOG = 4 * MEGABYTE;
/** From this size on a commit may not go through the whole log any more. */
const HUGE_LOG = 48 * MEGABYTE;
/** How much memory changed pages may take; the first copy of half a year at 500 invoices a day stays below. */
const MOST_KEPT = 1024 * MEGABYTE;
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

const keepInMemory = (db: Database, bytes: number): void => void db.pragma(`cache_size = -${Math.round(bytes / 1024)}`);

/** Runs work that writes about so many bytes in the transaction that is open, and leaves next to nothing for its commit. */
export async function writeMuch(db: Database, bytes: number, work: () => Promise<void>): Promise<void> {
  const cacheSize = db.pragma('cache_size', { simple: true });
  // A page that changes again after it went to the log makes the commit go through all of the log behind it. While a huge one
  // is written, pages stay in memory until they have changed for the last time; a smaller one is gone through quickly.
  keepInMemory(db, bytes < HUGE_LOG ? 2 * MEGABYTE : Math.min(0.4 * bytes, MOST_KEPT));
  try {
    await work();
    const path = opened.get(db)?.path;
    if (!path || logSize(path) < LARGE_LOG) return;
    keepInMemory(db, MEGABYTE / 2);
    await writeChangedPages(db, path);
    const log = await open(`${path}-wal`, 'r+');
    await log.datasync().finally(() => log.close());
    db.pragma('wal_autocheckpoint = 0');
  } finally {
    db.pragma(`cache_size = ${cacheSize}`);
  }
}

/** What a lab writes most of, and so what is no longer in memory when much was written. */
const READ_AGAIN = [
  ['lab_test_log', 'body'],
  ['lab_test', 'content'],
] as const;

/** With the memory full of changed pages, each page read from the disk sends one of them to the log. */
async function writeChangedPages(db: Database, path: string): Promise<void> {
  const breaks = new Breaks();
  for (const [table, column] of READ_AGAIN) {
    const rows = `SELECT rowid, ${column} FROM ${table} WHERE rowid > ? ORDER BY rowid LIMIT 100`;
    const read = db.prepare<[number], { last: number | null }>(
      `SELECT max(rowid) AS last, sum(length(${column})) FROM (${rows})`,
    );
    let before = 0;
    for (let from: number | null = 0; from !== null; from = read.get(from)?.last ?? null) {
      if (!breaks.due) continue;
      await breaks.take();
      const size = logSize(path);
      if (size === before) return;
      before = size;
    }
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

const logSize = (path: string): number => statSync(`${path}-wal`, { throwIfNoEntry: false })?.size ?? 0;
