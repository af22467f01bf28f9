/*
 * Builds the store objects for one open database connection and ties them to a single transaction
 * queue. The stores in `tx` are the ones that a unit of work passes to its callback, so they are
 * created first and the queue is built around them. The audit outbox and the logins also receive
 * `queued`, so their work goes through the same queue.
 */
import type { UnitOfWorkTx } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { SqliteAuditOutbox } from './audit-outbox.ts';
import { SqliteFinance } from './finance.ts';
import { SqliteFlags } from './flags.ts';
import { SqliteHolding } from './holding.ts';
import { SqliteLab } from './lab.ts';
import { SqliteLabComputer } from './lab-computer.ts';
import { SqliteLabLists } from './lab-lists.ts';
import { SqliteLogins } from './logins.ts';
import { SqliteMyDayQueries } from './my-day.ts';
import { SqliteOutbox } from './outbox.ts';
import { SqlitePatientInvoiceCounter } from './patient-invoice-counter.ts';
import { SqlitePatientInvoices } from './patient-invoices.ts';
import { SqlitePatients } from './patients.ts';
import { queuedCall, SqliteUnitOfWork } from './transaction-queue.ts';

/**
 * Derived from the return value of `makeStores`, so a store added there is part of this type at
 * once.
 */
export type Stores = ReturnType<typeof makeStores>;

/** Creates all stores for an open database, and the transaction queue that they share. */
export function makeStores(db: Database) {
  const outbox = new SqliteOutbox(db);
  const finance = new SqliteFinance(db);
  const tx = {
    patients: new SqlitePatients(db),
    changes: outbox,
    patientInvoices: new SqlitePatientInvoices(db),
    counter: new SqlitePatientInvoiceCounter(db),
    lab: new SqliteLab(db),
    finance,
  } satisfies UnitOfWorkTx;
  // The hooks must act on the same `outbox` object as `tx.changes`, because the changes appended
  // in a transaction are grouped into the unit started here.
  const unitOfWork = new SqliteUnitOfWork(db, tx, { begin: () => outbox.startUnit(), end: () => outbox.endUnit() });
  const queued = queuedCall(unitOfWork);
  return {
    db,
    tx,
    outbox,
    unitOfWork,
    queued,
    finance,
    flags: new SqliteFlags(db),
    labLists: new SqliteLabLists(db),
    myDay: new SqliteMyDayQueries(db),
    holding: new SqliteHolding(db),
    labComputer: new SqliteLabComputer(db),
    auditOutbox: new SqliteAuditOutbox(db, queued),
    logins: new SqliteLogins(db, queued),
  };
}
