import type { PatientInvoiceListQuery, RequestContext, UnitOfWork } from '../store/index.ts';
import { type HeldPatientInvoice, loadPatientInvoice } from './held-invoice.ts';
import { stateOf } from './money-state.ts';

export class GetPatientInvoice {
  readonly #uow: UnitOfWork;

  constructor(uow: UnitOfWork) {
    this.#uow = uow;
  }

  execute(ctx: Pick<RequestContext, 'labId'>, patientInvoiceId: string): Promise<HeldPatientInvoice> {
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
