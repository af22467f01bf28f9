import type {
  FinanceStore,
  FinanceUnitOfWork,
  ListQuery,
  Outbox,
  TransactionQueue,
  UnitOfWork,
  UnitOfWorkTx,
} from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { Breaks } from '../long-work.ts';

export interface TransactionHooks {
  /** Called as each transaction begins. */
  begin(): void;
  /** Called as each transaction ends, committed or not. */
  end(): void;
}

/** Runs all work on the one connection, first in first out, each piece in a transaction of its own. */
export class SqliteUnitOfWork implements UnitOfWork {
  readonly #tx: UnitOfWorkTx;
  readonly #hooks: TransactionHooks | undefined;
  readonly #db: Database;
  readonly #begin;
  readonly #commit;
  readonly #rollback;
  readonly #breaks = new Breaks();
  /** The last run handed in; it settles without a failure, so that no run passes its own on to the next. */
  #last: Promise<void> = Promise.resolve();
  /** Why the last rollback failed: nothing on this connection can be trusted from then on. */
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

  /** Settles with the last run handed in before the call. */
  idle(): Promise<void> {
    return this.#last;
  }

  async #execute<Result>(work: (tx: UnitOfWorkTx) => Result | Promise<Result>): Promise<Result> {
    if (this.#broken) {
      throw new Error('The database is unusable after a failed rollback; restart the app', { cause: this.#broken });
    }
    // Runs follow one another without a turn for anybody else: a few hundred short ones would hold up the whole back end.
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
    // Some failures, a full disk for one, have ended the transaction already.
    if (!this.#db.inTransaction) return;
    try {
      this.#rollback.run();
    } catch (error) {
      this.#broken = error instanceof Error ? error : new Error('rollback failed');
    }
  }
}

/** Runs a plain store function as a run of its own. */
export type QueuedCall = <Result>(work: () => Result | Promise<Result>) => Promise<Result>;

export const queuedCall =
  (queue: UnitOfWork): QueuedCall =>
  work =>
    queue.run(() => work());

/** The queue for commands that only now and then append a change: `onChange` follows the commit of a run that did. */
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

/** The office's face of the queue. */
export const financeUnitOfWork = (queue: UnitOfWork, finance: FinanceStore, onChange: () => void): FinanceUnitOfWork =>
  tellingOfChanges(queue, { finance }, onChange);

/** The face of the queue that settles flags. */
export const flagUnitOfWork = <Flags>(queue: UnitOfWork, flags: Flags, onChange: () => void) =>
  tellingOfChanges(queue, { flags }, onChange);

/** Lists patients behind any open transaction, never from the middle of one. */
export const queuedPatientList = (queue: UnitOfWork) => ({
  list: (query: ListQuery) => queue.run(tx => tx.patients.list(query)),
});
