import type Database from 'better-sqlite3-multiple-ciphers';
import {
  counterInvoicingSetup,
  readLocalCatalog,
  readLocalInvoicingSetup,
  readLocalReportSetup,
} from './repositories/snapshots.ts';
import type { QueuedCall } from './repositories/transaction-queue.ts';

export type HeldSetup = ReturnType<typeof queuedSetupReaders>;

/**
 * Reads this computer's copy of the lab's setup. Never call `current` inside a queued transaction, because it would wait forever.
 */
export const queuedSetupReaders = (db: Database, queued: QueuedCall) => ({
  catalog: { current: () => queued(() => readLocalCatalog(db)) },
  reportSetup: { current: () => queued(() => readLocalReportSetup(db)) },
  /**
   * The whole invoicing setup, including payment modes that the front desk doesn't accept. Used for finance and for printed
   * invoices.
   */
  invoicing: { current: () => queued(() => readLocalInvoicingSetup(db)) },
  /** The invoicing setup with only the payment modes accepted at the front desk. */
  counter: {
    current: () =>
      queued(() => {
        const held = readLocalInvoicingSetup(db);
        return held && counterInvoicingSetup(held);
      }),
  },
});
