import type { ActivateResponse } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { columns, everyFieldOf, insertInto } from './sql.ts';

/** Which lab computer this is, as activation told it. The token is a secret: it stays in the encrypted database. */
export type LabComputerIdentity = ActivateResponse;

const FIELDS = everyFieldOf<LabComputerIdentity>()(['labComputerId', 'labId', 'labName', 'labComputerToken']);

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

  /** Fails on a computer that is activated already: it stays what it is until its data is reset. */
  save(identity: LabComputerIdentity): void {
    this.#save.run(identity);
  }
}
