// Measures how long it takes to copy the lab's data from its server. A new computer copies everything at once. Later changes are
// copied page by page.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import type { SyncedEntry } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { openTestStore } from '../../src/core/db/testing.ts';
import { SqliteSyncStore } from '../../src/core/repositories/sync-store.ts';
import { HttpSyncTransport } from '../../src/core/sync/http-sync-transport.ts';
import { makeLabLog } from './lab-log/visits.ts';
import { measureTime, type Row } from './row.ts';

const PAGE = 200;
const PULLED = 10_000;
const FIRST_COPY = 50_000;
/** The longest time in milliseconds for which a new computer's first download may block other requests. */
const STANDSTILL_MS = 100;

const RECORDS = [
  'patient',
  'patient_invoice',
  'patient_invoice_item',
  'patient_invoice_event',
  'patient_order',
  'lab_test',
  'lab_test_log',
];

/** Opens an empty database with its sync store. The caller must close the database. */
function openSync() {
  const store = openTestStore();
  const sync = new SqliteSyncStore(store.db, store.unitOfWork, { now: () => new Date() }, '1.0.0');
  return { store, sync };
}

async function pull(sync: SqliteSyncStore, log: readonly SyncedEntry[]): Promise<void> {
  for (let from = 0; from < log.length; from += PAGE) await sync.applyPulled(log.slice(from, from + PAGE), String(from + PAGE));
}

/**
 * Returns a function that copies all records unchanged to another database. The benchmark compares the time of a sync with the
 * time of this copy. Both use the same number of transactions.
 */
function copyOf(db: Database) {
  const tables = RECORDS.map(table => ({
    table,
    rows: db.prepare<[], Record<string, string | number | null>>(`SELECT * FROM ${table}`).all(),
  }));
  return (into: Database) => {
    const writes = tables.flatMap(({ table, rows }) => {
      const columns = Object.keys(rows[0] ?? {});
      const insert = into.prepare(`INSERT INTO ${table} (${columns}) VALUES (${columns.map(() => '?')})`);
      return rows.map(row => ({ insert, values: Object.values(row) }));
    });
    const perPage = Math.ceil((writes.length * PAGE) / PULLED);
    return () => {
      for (let from = 0; from < writes.length; from += perPage) {
        into.exec('BEGIN IMMEDIATE');
        for (const { insert, values } of writes.slice(from, from + perPage)) insert.run(...values);
        into.exec('COMMIT');
      }
    };
  };
}

async function serveFirstCopy(): Promise<{ url: string; close: () => void }> {
  const server = fork(join(import.meta.dirname, 'lab-log/serve.ts'), [String(FIRST_COPY)]);
  const [url] = await once(server, 'message');
  return { url: String(url), close: () => void server.kill() };
}

/**
 * Copies the lab's data to a new computer's empty database. `standstillMs` is the longest time for which this blocks other work.
 */
async function copyLab(baseUrl: string): Promise<{ ms: number; standstillMs: number }> {
  const { store, sync } = openSync();
  store.db.pragma('synchronous = FULL'); // as on users' computers, where the copy ends once everything is on the disk
  const transport = new HttpSyncTransport({ baseUrl, getToken: () => 'token' });
  const delays = monitorEventLoopDelay({ resolution: 1 });
  delays.enable();
  const ms = await measureTime(async () => {
    const { entries, position } = await transport.start();
    await sync.applyStart(entries, position);
    await sync.markClosedInvoices();
  });
  delays.disable();
  store.close();
  return { ms, standstillMs: delays.max / 1e6 };
}

export const rows: Row[] = [
  {
    name: 'Applying 10,000 pulled entries against inserting the same rows bare',
    aim: 3,
    prepare: async () => {
      const log = await makeLabLog(PULLED);
      const { store, sync } = openSync();
      await pull(sync, log);
      const copy = copyOf(store.db);
      store.close();
      return {
        async ours() {
          const { store, sync } = openSync();
          const ms = await measureTime(() => pull(sync, log));
          store.close();
          return ms;
        },
        async floor() {
          const { db, close } = openTestStore();
          const ms = await measureTime(copy(db));
          close();
          return ms;
        },
      };
    },
  },
  {
    name: 'First copy of a lab with 50,000 records against reading and parsing its bytes',
    runs: 3,
    prepare: async () => {
      const { url, close } = await serveFirstCopy();
      return {
        ours: async () => (await copyLab(url)).ms,
        floor: () => measureTime(async () => (await fetch(url)).json()),
        close,
      };
    },
  },
  {
    name: 'Longest standstill of the back end during that copy against 100 ms',
    aim: 1,
    runs: 3,
    prepare: async () => {
      const { url, close } = await serveFirstCopy();
      return { ours: async () => (await copyLab(url)).standstillMs, floor: () => STANDSTILL_MS, close };
    },
  },
];
