// Wraps the stores' read functions, so that each read waits for open transactions and then runs in a transaction of its own.
import type { LabListReads, MyDayReads, Queued } from '@orvane/application';
import type { QueuedCall } from './transaction-queue.ts';

/**
 * Each method passes `queued` a function, not a result, so nothing is read from `lists` until
 * `queued` calls it. Calling the read first and passing on its result would run it at once,
 * outside the queue. Calls go through `lists`, so its methods keep their `this`.
 */
export const queuedLabLists = (lists: LabListReads, queued: QueuedCall): Queued<LabListReads> => ({
  missingBefore: () => queued(() => lists.missingBefore()),
  page: query => queued(() => lists.page(query)),
  openWorkInvoices: query => queued(() => lists.openWorkInvoices(query)),
  findPatientInvoices: query => queued(() => lists.findPatientInvoices(query)),
  worklist: query => queued(() => lists.worklist(query)),
  run: query => queued(() => lists.run(query)),
  sourceDay: day => queued(() => lists.sourceDay(day)),
  patientHistory: query => queued(() => lists.patientHistory(query)),
  patientRecord: query => queued(() => lists.patientRecord(query)),
});

/**
 * Two calls are queued separately, so a change can be stored between them. Figures that must agree
 * with each other have to come from one read.
 */
export const queuedMyDay = (myDay: MyDayReads, queued: QueuedCall): Queued<MyDayReads> => ({
  patientInvoicesPlaced: query => queued(() => myDay.patientInvoicesPlaced(query)),
  moneyTaken: query => queued(() => myDay.moneyTaken(query)),
  patientInvoiceHandoversSince: query => queued(() => myDay.patientInvoiceHandoversSince(query)),
  submissionsSince: query => queued(() => myDay.submissionsSince(query)),
});
