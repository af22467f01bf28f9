import type {
  FinanceStore,
  FinanceUnitOfWork,
  Outbox,
  PatientListQuery,
  TransactionQueue,
  UnitOfWork,
  UnitOfWorkTx,
} from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { BreakTimer } from '../long-work.ts';

export interface TransactionHooks {
  begin(): void;
  /** Called when a transaction ends, committed or not. */
  end(): void;
}

/** Runs all tasks on the database one after another, each in its own transaction. */
export class SqliteUnitOfWork implements UnitOfWork {
  readonly #tx: UnitOfWorkTx;
  readonly #hooks: TransactionHooks | undefined;
  readonly #db: Database;
  readonly #begin;
  readonly #commit;
  readonly #rollback;
  readonly #breaks = new BreakTimer();
  /**
   * Settles when the last requested transaction has ended. It never rejects, so that a failure doesn't affect the next
   * transaction.
   */
  #last: Promise<void> = Promise.resolve();
  /** The error of a failed rollback. After it, the connection can't be used any more. */
  #broken: Error | undefined;

  constructor(db: Database, tx: UnitOfWorkTx, hooks?: TransactionHooks) {
    this.#db = db;
    this.#tx = tx;
    this.#hooks = hooks;
    this.#begin = db.prepare('BEGIN IMMEDIATE');
    this.#commit = db.prepare('COMMIT');
    this.#rollback = db.prepare('ROLLBACK');
  }

  run<Result>(work: (tx: UnitOfWorkTx) => Result | Promise<Result>): Promise<Result> {
    const outcome = this.#last.then(() => this.#execute(work));
    const settled = () => {};
    this.#last = outcome.then(settled, settled);
    return outcome;
  }

  /** Resolves when all transactions requested so far have ended. */
  idle(): Promise<void> {
    return this.#last;
  }

  async #execute<Result>(work: (tx: UnitOfWorkTx) => Result | Promise<Result>): Promise<Result> {
    if (this.#broken) {
      throw new Error('The database is unusable after a failed rollback; restart the app', { cause: this.#broken });
    }
    // Many short transactions in a row would block the back end, so they need breaks.
    if (this.#breaks.due) await this.#breaks.take();
    this.#begin.run();
    try {
      this.#hooks?.begin();
      const result = await work(this.#tx);
      this.#commit.run();
      return result;
    } catch (error) {
      this.#rollBack();
      throw error;
    } finally {
      this.#hooks?.end();
    }
  }

  #rollBack(): void {
    // Some errors, such as a full disk, have already ended the transaction.
    if (!this.#db.inTransaction) return;
    try {
      this.#rollback.run();
    } catch (error) {
      this.#broken = error instanceof Error ? error : new Error('rollback failed');
    }
  }
}

/** Runs a function in its own transaction, after the functions that are already waiting. */
export type QueuedCall = <Result>(work: () => Result | Promise<Result>) => Promise<Result>;

export const queuedCall =
  (queue: UnitOfWork): QueuedCall =>
  work =>
    queue.run(() => work());

/** Wraps the transaction queue, and calls `onChange` after each commit that added a change to the outbox. */
function tellingOfChanges<Stores extends object>(
  queue: UnitOfWork,
  stores: Stores,
  onChange: () => void,
): TransactionQueue<Stores & { changes: Outbox }> {
  return {
    async run(work) {
      let changed = false;
      const result = await queue.run(tx =>
        work({
          ...stores,
          changes: {
            append(entry) {
              changed = true;
              tx.changes.append(entry);
            },
          },
        }),
      );
      if (changed) onChange();
      return result;
    },
  };
}

/** The transaction queue for finance records, such as expenses and cash counts. */
export const financeUnitOfWork = (queue: UnitOfWork, finance: FinanceStore, onChange: () => void): FinanceUnitOfWork =>
  tellingOfChanges(queue, { finance }, onChange);

/**
 * Returns a queue for transactions on flags (warnings about records). Calls `onChange` after each commit that added a change to
 * the outbox.
 */
export const flagUnitOfWork = <Flags>(queue: UnitOfWork, flags: Flags, onChange: () => void) =>
  tellingOfChanges(queue, { flags }, onChange);

/** Lists patients in a transaction of its own, so that no unfinished changes are read. */
export const queuedPatientList = (queue: UnitOfWork) => ({
  list: (query: PatientListQuery) => queue.run(tx => tx.patients.list(query)),
});
