// A fresh store for a test: the same encrypted database, queue and stores that the application runs on.
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { makeStores } from '../repositories/stores.ts';
import { financeUnitOfWork } from '../repositories/transaction-queue.ts';
import { openEncryptedDatabase } from './open.ts';

export type TestStore = ReturnType<typeof openTestStore>;

/** Opens a new, empty store; `close` removes it. */
export function openTestStore() {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-store-'));
  const db = openEncryptedDatabase(join(folder, 'lab.sqlite'), { getKey: () => randomBytes(32) });
  db.pragma('synchronous = OFF'); // nobody pulls the plug on a test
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
