// Loads the data from which invoices and reports are printed.
import type { LabTestState, PatientInvoiceMoneyState } from '@orvane/domain';
import { addDoctorName, loadPatientInvoice } from '../invoicing/index.ts';
import type {
  InvoicingSetupReader,
  LabPatient,
  MoneyRecord,
  OrderTest,
  StoredPatientInvoice,
  UnitOfWork,
  UnitOfWorkTx,
  UseCaseContext,
} from '../store/index.ts';
import { asBilled, heldPatient, labPatient } from './lists/index.ts';
import { checkWhole, requireInvoicePatient } from './loaded-test.ts';
import { getCurrentTestState } from './standing-records.ts';

/**
 * Holds the data of a printed invoice. `patient` has the sex and age from the patient's record,
 * with the age counted on the invoice's business day. A report replaces both with those of its
 * first order.
 */
export interface PatientInvoiceDocument {
  patientInvoice: StoredPatientInvoice;
  events: MoneyRecord[];
  money: PatientInvoiceMoneyState;
  patient: LabPatient;
}

export interface ReportDocument extends PatientInvoiceDocument {
  tests: { test: OrderTest; state: LabTestState }[];
}

type LabOnly = Pick<UseCaseContext, 'labId'>;

export class ReadDocument {
  readonly #uow: UnitOfWork;
  readonly #invoicingSetup: InvoicingSetupReader;

  constructor({ uow, invoicingSetup }: { uow: UnitOfWork; invoicingSetup: InvoicingSetupReader }) {
    this.#uow = uow;
    this.#invoicingSetup = invoicingSetup;
  }

  async patientInvoice(ctx: LabOnly, patientInvoiceId: string): Promise<PatientInvoiceDocument> {
    // The setup is read only after the transaction has ended, so the transaction never waits for
    // it.
    return this.#withDoctorName(await this.#uow.run(tx => this.patientInvoiceOf(tx, ctx, patientInvoiceId)));
  }

  /** Loads an invoice's data inside a transaction that is already open. */
  patientInvoiceOf(tx: UnitOfWorkTx, ctx: LabOnly, patientInvoiceId: string): PatientInvoiceDocument {
    const { patientInvoice, events, state: money } = loadPatientInvoice(tx.patientInvoices, ctx, patientInvoiceId);
    const patient = heldPatient(requireInvoicePatient(tx, patientInvoice), patientInvoice.labBusinessDay);
    return { patientInvoice, events, money, patient: labPatient(patient) };
  }

  /**
   * Loads a report's data. Throws if two computers changed one of the tests independently, and no user has chosen yet whose
   * changes to keep.
   */
  async report(ctx: LabOnly, patientInvoiceId: string): Promise<ReportDocument> {
    const report = await this.#uow.run(tx => {
      const document = this.patientInvoiceOf(tx, ctx, patientInvoiceId);
      const orders = tx.lab.ordersOfPatientInvoice(patientInvoiceId);
      // Joins the tests of all the invoice's orders into one list, order by order.
      const tests = orders
        .flatMap(order => order.tests)
        .map(test => {
          const standing = getCurrentTestState(tx.lab.records(test.id), tx.lab.chainChoices(test.id));
          // One split test stops the whole report, because the throw leaves the transaction before
          // a list of tests is returned.
          checkWhole(standing);
          return { test, state: standing.state };
        });
      // The sex and age come from the first order, so a later change to the patient's record
      // affects the name on the report but not these two. A patient billed as a man of 35 stays
      // so, even if the record now says female, born in 2000.
      return { ...document, patient: labPatient(asBilled(document.patient, orders[0])), tests };
    });
    return this.#withDoctorName(report);
  }

  /**
   * Returns a copy in which only the invoice is replaced. The type parameter lets a report keep
   * its `tests`.
   */
  async #withDoctorName<Document extends PatientInvoiceDocument>(document: Document): Promise<Document> {
    const setup = await this.#invoicingSetup.current();
    return { ...document, patientInvoice: addDoctorName(document.patientInvoice, setup) };
  }
}
