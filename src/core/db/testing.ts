// A store for a test: the same encrypted database, queue and stores that the application runs on.
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type Database from 'better-sqlite3-multiple-ciphers';
import { makeStores } from '../repositories/stores.ts';
import { financeUnitOfWork } from '../repositories/transaction-queue.ts';
import { openEncryptedDatabase } from './open.ts';

export type TestStore = ReturnType<typeof openTestStore>;

/** Opens a new, empty store; `close` removes it. */
export function openTestStore() {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-store-'));
  const db = openEncryptedDatabase(join(folder, 'lab.sqlite'), { getKey: () => randomBytes(32) });
  db.pragma('synchronous = OFF'); // nobody pulls the plug on a test
  return testStoreOn(db, () => rmSync(folder, { recursive: true }));
}

/** The stores on a database that the test has opened itself. */
export function testStoreOn(db: Database, onClosed = () => {}) {
  const stores = makeStores(db);
  return {
    ...stores,
    financeUnitOfWork: financeUnitOfWork(stores.unitOfWork, stores.finance, () => {}),
    close() {
      db.close();
      onClosed();
    },
  };
}
