// Opens a database for tests, with the same encryption, transaction queue and stores as in the application.
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type Database from 'better-sqlite3-multiple-ciphers';
import { makeStores } from '../repositories/stores.ts';
import { financeUnitOfWork } from '../repositories/transaction-queue.ts';
import { openEncryptedDatabase } from './open.ts';

export type TestStore = ReturnType<typeof openTestStore>;

/** Opens a new, empty database. `close` deletes its files. */
export function openTestStore() {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-store-'));
  const db = openEncryptedDatabase(join(folder, 'lab.sqlite'), { getKey: () => randomBytes(32) });
  db.pragma('synchronous = OFF'); // faster, and tests needn't survive a power cut
  return testStoreOn(db, () => rmSync(folder, { recursive: true }));
}

/** Creates the stores for a database that the test has already opened. */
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
