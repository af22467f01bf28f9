import type { PatientInvoiceMoneyState, PatientState } from '@orvane/domain';
import type {
  MoneyRecord,
  PatientInvoiceListQuery,
  StoredPatientInvoice,
  StoredPatientInvoiceHandover,
  UnitOfWork,
  UseCaseContext,
} from '../store/index.ts';
import { type HeldPatientInvoice, loadPatientInvoice } from './held-invoice.ts';
import { stateOf } from './money-state.ts';

/** One invoice with all that its page tells of it. */
export interface PatientInvoiceView {
  patientInvoice: StoredPatientInvoice;
  records: MoneyRecord[];
  state: PatientInvoiceMoneyState;
  /** Null when the patient is not held here. */
  patient: Pick<PatientState, 'name' | 'phone'> | null;
  /** By staff id, for everyone that the invoice, its records and its handovers name and the staff list holds. */
  staffNames: Record<string, string>;
  orderAndHandoverIds: string[];
  handovers: HandoverLine[];
}

/** Something handed to the patient, with the number of tests on it. */
export type HandoverLine = Pick<
  StoredPatientInvoiceHandover,
  'id' | 'occurredAt' | 'staffId' | 'document' | 'how' | 'phone' | 'goAheadReason'
> & { tests: number };

/** A line of the counter's list; the name is null when the patient is not held here. */
export type PatientInvoiceLine = ListedPatientInvoice & { patientName: string | null; patientPhone: string | null };

export class GetPatientInvoice {
  readonly #uow: UnitOfWork;

  constructor(uow: UnitOfWork) {
    this.#uow = uow;
  }

  execute(ctx: Pick<UseCaseContext, 'labId'>, patientInvoiceId: string): Promise<HeldPatientInvoice> {
    return this.#uow.run(tx => loadPatientInvoice(tx.patientInvoices, ctx, patientInvoiceId));
  }
}

export type ListedPatientInvoice = Pick<HeldPatientInvoice, 'patientInvoice' | 'state'>;

/** Invoices held here, newest first, of whichever lab: the caller keeps those of its own. */
export class ListPatientInvoices {
  readonly #uow: UnitOfWork;

  constructor(uow: UnitOfWork) {
    this.#uow = uow;
  }

  execute(query: PatientInvoiceListQuery): Promise<ListedPatientInvoice[]> {
    return this.#uow.run(({ patientInvoices }) =>
      patientInvoices
        .list(query)
        .map(patientInvoice => ({ patientInvoice, state: stateOf(patientInvoice, patientInvoices.events(patientInvoice.id)) })),
    );
  }
}
