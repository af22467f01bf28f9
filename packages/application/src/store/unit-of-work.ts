import type { ChangeEntry } from '@orvane/contracts';
import type { FinanceStore } from './finance.ts';
import type { PatientInvoiceCounter, PatientInvoiceStore, PatientStore } from './front-desk.ts';
import type { LabStore } from './laboratory.ts';

/** The changes to send to the lab's server. All changes that one transaction adds are accepted together or not at all. */
export interface Outbox {
  append(entry: ChangeEntry): void;
}

/** The stores available in a database transaction of the front desk or the laboratory. */
export interface UnitOfWorkTx {
  patients: PatientStore;
  changes: Outbox;
  patientInvoices: PatientInvoiceStore;
  counter: PatientInvoiceCounter;
  lab: LabStore;
  /**
   * Finds the last count of the cash drawer. New payments get a later time than this count, even if the computer's clock was set
   * back.
   */
  finance: Pick<FinanceStore, 'lastCount'>;
}

export interface FinanceTx {
  finance: FinanceStore;
  changes: Outbox;
}

/**
 * Runs one function at a time, each in its own transaction. Never wait for `run` inside another `run`: both would wait forever.
 */
export interface TransactionQueue<Tx> {
  run<Result>(work: (tx: Tx) => Result | Promise<Result>): Promise<Result>;
}

export type UnitOfWork = TransactionQueue<UnitOfWorkTx>;
export type FinanceUnitOfWork = TransactionQueue<FinanceTx>;

/**
 * The read methods of a store, changed to return promises. Each call waits for open transactions and then runs in its own
 * transaction.
 */
export type Queued<Reads> = {
  [Name in keyof Reads]: Reads[Name] extends (...query: infer Query) => infer Answer
    ? (...query: Query) => Promise<Awaited<Answer>>
    : never;
};
