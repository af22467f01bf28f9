import type { ChangeEntry } from '@orvane/contracts';
import type { FinanceStore } from './finance.ts';
import type { PatientInvoiceCounter, PatientInvoiceStore, PatientStore } from './front-desk.ts';
import type { LabStore } from './laboratory.ts';

/** The changes waiting to be sent to the lab's server; what one run appends is sent whole or not at all. */
export interface Outbox {
  append(entry: ChangeEntry): void;
}

/** The stores of one transaction. */
export interface UnitOfWorkTx {
  patients: PatientStore;
  changes: Outbox;
  patientInvoices: PatientInvoiceStore;
  counter: PatientInvoiceCounter;
  lab: LabStore;
  /** Tells when cash may count as taken here. */
  finance: Pick<FinanceStore, 'lastCount'>;
}

/** What the office's work receives in a transaction. */
export interface FinanceTx {
  finance: FinanceStore;
  changes: Outbox;
}

/**
 * Runs work one at a time, first in first out, each in a transaction of its own: what it wrote commits whole, or not at
 * all when it fails. Work must never wait for another run: that one would wait behind it and never start.
 */
export interface TransactionQueue<Tx> {
  run<Result>(work: (tx: Tx) => Result | Promise<Result>): Promise<Result>;
}

export type UnitOfWork = TransactionQueue<UnitOfWorkTx>;
export type FinanceUnitOfWork = TransactionQueue<FinanceTx>;

/** The reads of a store, each as a run of its own on the queue. */
export type Queued<Reads> = {
  [Name in keyof Reads]: Reads[Name] extends (...query: infer Query) => infer Answer
    ? (...query: Query) => Promise<Awaited<Answer>>
    : never;
};
