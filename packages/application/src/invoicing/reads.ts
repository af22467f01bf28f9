import type { Age, PatientInvoiceMoneyState, PatientState, Sex } from '@orvane/domain';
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

/** Everything that an invoice's page shows. */
export interface PatientInvoiceView {
  patientInvoice: StoredPatientInvoice;
  records: MoneyRecord[];
  state: PatientInvoiceMoneyState;
  /** The invoice's patient. Null if the patient isn't on this computer. */
  patient: Pick<PatientState, 'name' | 'phone'> | null;
  /**
   * The names of the staff who made the invoice, its money records and its handovers (documents given to the patient), by staff
   * id. People who aren't on the staff list are missing.
   */
  staffNames: Record<string, string>;
  orderAndHandoverIds: string[];
  /** Whether a test of the invoice has a result, even if it isn't released yet. */
  hasResults: boolean;
  handovers: HandoverLine[];
}

/** A document that was handed to the patient. `tests` is the number of tests on it. */
export type HandoverLine = Pick<
  StoredPatientInvoiceHandover,
  'id' | 'occurredAt' | 'staffId' | 'document' | 'how' | 'phone' | 'goAheadReason'
> & { tests: number };

/**
 * A row in the front desk's list of invoices. The patient's fields are null if the patient isn't on this computer. `patientAge` is
 * the age on the day of the invoice.
 */
export type PatientInvoiceLine = ListedPatientInvoice & {
  patientName: string | null;
  patientPhone: string | null;
  patientSex: Sex | null;
  patientAge: Age | null;
};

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

/** Lists the invoices on this computer, newest first. They may belong to several labs, so the caller must filter them. */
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
