import type { CatalogSnapshot, PatientAtInvoicing } from '@orvane/contracts';
import type {
  CatalogReader,
  Clock,
  CounterContext,
  Ids,
  InvoicingSetupReader,
  StoredPatientInvoice,
  UnitOfWork,
  UnitOfWorkTx,
} from '../store/index.ts';

export interface CounterDeps {
  /** Runs transactions, and starts a sync after each one that changed something. */
  uow: UnitOfWork;
  clock: Clock;
  ids: Ids;
  /** The invoicing setup, with only those payment modes that the front desk accepts. */
  setup: InvoicingSetupReader;
  catalog: CatalogReader;
  openPatientOrder: OpenPatientOrder;
}

/** What the laboratory needs to know about an invoice that was just saved. */
export interface PlacedForLab {
  ctx: CounterContext;
  ids: Ids;
  patientInvoice: StoredPatientInvoice;
  /** The tests and prices that were used for the invoice. */
  catalog: CatalogSnapshot;
  patient: PatientAtInvoicing;
  now: Date;
}

/** Creates the lab order of an invoice, in the database transaction that saves the invoice. */
export type OpenPatientOrder = (tx: UnitOfWorkTx, placed: PlacedForLab) => void;
