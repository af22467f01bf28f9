import type { KeyProvider } from './db/key-file.ts';
import { openEncryptedDatabase } from './db/open.ts';
import type { LabComputerIdentity } from './repositories/lab-computer.ts';
import { makeStores } from './repositories/stores.ts';

export interface CoreOptions {
  databasePath: string;
  keys: KeyProvider;
  /** Used in place of the stored identity, in development. */
  identityOverride: LabComputerIdentity | null;
}

/** Everything that the request handlers work on: one open database with its stores. */
export interface DesktopCore {
  /** Which computer of which lab this is; none until it is activated. */
  identity(): LabComputerIdentity | null;
  /** Waits for the work under way and closes the database. */
  close(): Promise<void>;
}

export function createDesktopCore({ databasePath, keys, identityOverride }: CoreOptions): DesktopCore {
  const db = openEncryptedDatabase(databasePath, keys);
  const stores = makeStores(db);
  return {
    identity: () => identityOverride ?? stores.labComputer.load(),
    async close() {
      await stores.unitOfWork.idle();
      db.close();
    },
  };
}
