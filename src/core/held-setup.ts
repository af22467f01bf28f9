import type Database from 'better-sqlite3-multiple-ciphers';
import {
  counterInvoicingSetup,
  readLocalCatalog,
  readLocalInvoicingSetup,
  readLocalReportSetup,
} from './repositories/snapshots.ts';
import type { QueuedCall } from './repositories/transaction-queue.ts';

export type HeldSetup = ReturnType<typeof heldSetup>;

/** The lab's setup as last synced. Each `current` is a run of the queue, so call none of them inside another run. */
export const heldSetup = (db: Database, queued: QueuedCall) => ({
  catalog: { current: () => queued(() => readLocalCatalog(db)) },
  reportSetup: { current: () => queued(() => readLocalReportSetup(db)) },
  /** With every payment mode, as the office and printed invoices need it. */
  invoicing: { current: () => queued(() => readLocalInvoicingSetup(db)) },
  /** With the payment modes that are taken at the counter. */
  counter: {
    current: () =>
      queued(() => {
        const held = readLocalInvoicingSetup(db);
        return held && counterInvoicingSetup(held);
      }),
  },
});
