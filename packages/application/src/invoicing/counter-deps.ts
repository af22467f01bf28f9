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

/** What the commands of the front desk run on. */
export interface CounterDeps {
  /** Asks for a sync once the work has committed. */
  uow: UnitOfWork;
  clock: Clock;
  ids: Ids;
  /** The setup as the counter sees it: only payment modes that are taken there. */
  setup: InvoicingSetupReader;
  catalog: CatalogReader;
  openPatientOrder: OpenPatientOrder;
}

/** What the laboratory is told of an invoice just stored. */
export interface PlacedForLab {
  ctx: CounterContext;
  ids: Ids;
  patientInvoice: StoredPatientInvoice;
  /** The catalog that the invoice was priced from. */
  catalog: CatalogSnapshot;
  patient: PatientAtInvoicing;
  now: Date;
}

/** Opens the laboratory's work for an invoice, in the transaction that places it. */
export type OpenPatientOrder = (tx: UnitOfWorkTx, placed: PlacedForLab) => void;
