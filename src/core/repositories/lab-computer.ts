import type { ActivateResponse } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { columns, insertInto, listEveryField } from './sql.ts';

/**
 * The identity that this computer got from the server when it was activated. The token is a secret: it must stay in the encrypted
 * database.
 */
export type LabComputerIdentity = ActivateResponse;

const FIELDS = listEveryField<LabComputerIdentity>()(['labComputerId', 'labId', 'labName', 'labComputerToken']);

export class SqliteLabComputer {
  readonly #load;
  readonly #save;

  constructor(db: Database) {
    this.#load = db.prepare<[], LabComputerIdentity>(`SELECT ${columns(FIELDS)} FROM lab_computer_identity`);
    this.#save = db.prepare<[LabComputerIdentity]>(insertInto('lab_computer_identity', FIELDS));
  }

  load(): LabComputerIdentity | null {
    return this.#load.get() ?? null;
  }

  /** Throws if the computer is already activated. Its identity can only change after its data is reset. */
  save(identity: LabComputerIdentity): void {
    this.#save.run(identity);
  }
}
