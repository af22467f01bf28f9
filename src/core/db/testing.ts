// A fresh store for a test: the same encrypted database, queue and stores that the application runs on.
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3-multiple-ciphers';
import { makeStores } from '../repositories/stores.ts';
import { financeUnitOfWork } from '../repositories/transaction-queue.ts';
import { migrate } from './migrations/index.ts';

export type TestStore = ReturnType<typeof openTestStore>;

/** Opens a new, empty store; `close` removes it. */
export function openTestStore() {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-store-'));
  const db = new Database(join(folder, 'lab.sqlite'));
  db.pragma("cipher = 'sqlcipher'");
  db.pragma(`key = "x'${randomBytes(32).toString('hex')}'"`);
  db.pragma('journal_mode = WAL');
  db.pragma('synchronous = OFF'); // nobody pulls the plug on a test
  db.pragma('foreign_keys = ON');
  migrate(db);
  const stores = makeStores(db);
  return {
    db,
    ...stores,
    financeUnitOfWork: financeUnitOfWork(stores.unitOfWork, stores.finance, () => {}),
    close() {
      db.close();
      rmSync(folder, { recursive: true });
    },
  };
}
