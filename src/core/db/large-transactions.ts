// Writes many megabytes in one transaction without blocking the back end. A normal commit of this size would block it for about a
// second.
import { statSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { Worker } from 'node:worker_threads';
import type Database from 'better-sqlite3-multiple-ciphers';
import { BreakTimer } from '../long-work.ts';

const MEGABYTE = 1024 * 1024;

/** If the write-ahead log has at least this many bytes, a separate thread copies it into the database. */
const LARGE_LOG = 4 * MEGABYTE;
/**
 * A write of at least this many bytes gets more memory for the database pages that it changes. With less memory, SQLite would
 * write some pages to its log more than once, and the commit could take too long.
 */
const HUGE_LOG = 48 * MEGABYTE;
/**
 * The maximum memory, in bytes, for database pages that a large write has changed. Downloading half a year of data to a new
 * computer, at 500 invoices a day, needs less.
 */
const MOST_KEPT = 1024 * MEGABYTE;
/** SQLite's default for `wal_autocheckpoint`: once the log has this many pages, a commit copies it into the database. */
const LOG_PAGES = 1000;

interface OpenedDatabase {
  path: string;
  key: Uint8Array;
}

/** The path and encryption key of each open database. Another thread needs them to open a second connection. */
const opened = new WeakMap<Database, OpenedDatabase>();

/**
 * Remembers the path and key of an open database. Another thread needs them to copy SQLite's write-ahead log into the database.
 */
export const rememberOpenDatabase = (db: Database, how: OpenedDatabase): void => void opened.set(db, how);

const keepInMemory = (db: Database, bytes: number): void => void db.pragma(`cache_size = -${Math.round(bytes / 1024)}`);

/**
 * Runs `work`, and writes its changes to SQLite's log early, so that the commit is quick. After the transaction, call
 * `checkpointLargeLogAfterCommit`.
 */
export async function runLargeWriteInOpenTransaction(db: Database, bytes: number, work: () => Promise<void>): Promise<void> {
  const cacheSize = db.pragma('cache_size', { simple: true });
  // In a huge write, a small cache would make SQLite write some pages to its log twice, which slows down the commit.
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

/**
 * These columns contain most of a lab's data, so most of it isn't in SQLite's cache. When `writeChangedPages` reads them, SQLite
 * makes room by writing changed pages to its log. The commit then has less to write.
 */
const READ_AGAIN = [
  ['lab_test_log', 'body'],
  ['lab_test', 'content'],
] as const;

/**
 * Reads many rows to fill SQLite's cache. To make room, SQLite then writes changed pages to its log, so the commit has less to
 * write.
 */
async function writeChangedPages(db: Database, path: string): Promise<void> {
  const breaks = new BreakTimer();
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

/**
 * Call this after the transaction of `runLargeWriteInOpenTransaction`. If the write was large, this copies SQLite's log into the
 * database on a separate thread.
 */
export async function checkpointLargeLogAfterCommit(db: Database): Promise<void> {
  const how = opened.get(db);
  if (!how || db.pragma('wal_autocheckpoint', { simple: true }) !== 0) return;
  const thread = new Worker(new URL('./checkpoint-thread.ts', import.meta.url), { workerData: how });
  await new Promise<void>(resolve => {
    // If the thread can't copy the write-ahead log into the database, SQLite does so at the next commit. So the error is ignored.
    thread.once('error', () => resolve());
    thread.once('exit', () => resolve());
  });
  if (db.open) db.pragma(`wal_autocheckpoint = ${LOG_PAGES}`);
}

const logSize = (path: string): number => statSync(`${path}-wal`, { throwIfNoEntry: false })?.size ?? 0;
