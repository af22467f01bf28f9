// The back end's functions for the front desk: finding and pricing items, invoices, payments and refunds. All of them work
// offline.
import {
  addDoctorName,
  CancelPatientInvoice,
  type CounterContext,
  type CounterDeps,
  FindItems,
  foldTest,
  GetPatientInvoice,
  GivePatientRefund,
  ListPatientInvoices,
  openPatientOrderStep,
  type PatientInvoiceDraft,
  type PatientInvoiceLine,
  type PatientInvoiceListQuery,
  type PatientInvoiceView,
  type PlacedPatientInvoice,
  PlacePatientInvoice,
  QuotePatientInvoice,
  TakePatientPayment,
  type UnitOfWorkTx,
  type UseCaseContext,
} from '@orvane/application';
import { ageOn, byInstant } from '@orvane/domain';
import { type CoreParts, run } from './core-parts.ts';
import { directoryNames } from './repositories/directory.ts';
import { readLocalInvoicingSetup, readLocalReportSetup } from './repositories/snapshots.ts';

export type CounterCore = ReturnType<typeof counterCore>;

export function counterCore({ stores, writers, clock, ids, held, contexts, sync }: CoreParts) {
  const { db, unitOfWork } = stores;
  const deps: CounterDeps = {
    uow: writers,
    clock,
    ids,
    setup: held.counter,
    catalog: held.catalog,
    // Reads the report setup directly, because this step runs inside the invoice's transaction. A queued read would wait forever
    // for that transaction to end.
    openPatientOrder: openPatientOrderStep({ current: () => readLocalReportSetup(db) }),
  };
  const items = new FindItems(held.catalog);
  const placing = new PlacePatientInvoice(deps);
  const invoices = { get: new GetPatientInvoice(unitOfWork), list: new ListPatientInvoices(unitOfWork) };

  return {
    context: contexts.counter,
    /**
     * The invoicing setup with only the payment modes accepted at the front desk. It is null if this computer has no setup yet.
     */
    setup: held.counter.current,
    /** How much discount and refund a staff member may give. */
    limits: contexts.limits,
    findItems: (_ctx: CounterContext, query: string) => items.execute(query),
    quote: run(new QuotePatientInvoice(deps)),

    async place(ctx: CounterContext, draft: PatientInvoiceDraft): Promise<PlacedPatientInvoice> {
      const placed = await placing.execute(ctx, draft);
      // `fetchEarlierResults` never throws. The call isn't awaited, so that the front desk doesn't wait for the server.
      void sync.fetchEarlierResults(draft.patientId);
      return placed;
    },
    takePatientPayment: run(new TakePatientPayment(deps)),
    givePatientRefund: run(new GivePatientRefund(deps)),
    cancel: run(new CancelPatientInvoice(deps)),

    async get(ctx: UseCaseContext, patientInvoiceId: string): Promise<PatientInvoiceView> {
      const { patientInvoice, events: records, state } = await invoices.get.execute(ctx, patientInvoiceId);
      return unitOfWork.run(tx => {
        // Handovers are stored in the order they arrive, but those made on other computers may arrive late. So they are sorted by
        // time here.
        const handovers = tx.lab.patientInvoiceHandovers(patientInvoiceId).sort(byInstant(({ occurredAt }) => occurredAt));
        const orders = tx.lab.ordersOfPatientInvoice(patientInvoiceId);
        const people = [patientInvoice, ...records, ...handovers].map(({ staffId }) => staffId);
        const patient = patientOf(tx, ctx, patientInvoice.patientId);
        return {
          patientInvoice: addDoctorName(patientInvoice, readLocalInvoicingSetup(db)),
          records,
          state,
          patient: patient && { name: patient.name, phone: patient.phone },
          staffNames: Object.fromEntries(directoryNames(db, people)),
          orderAndHandoverIds: [...orders, ...handovers].map(({ id }) => id),
          hasResults: orders.some(({ tests }) => tests.some(({ id }) => hasResult(tx, id))),
          handovers: handovers.map(({ id, occurredAt, staffId, document, how, tests, phone, goAheadReason }) => ({
            id,
            occurredAt,
            staffId,
            document,
            how,
            tests: tests.length,
            phone,
            goAheadReason,
          })),
        };
      });
    },

    async list(ctx: UseCaseContext, query: PatientInvoiceListQuery): Promise<PatientInvoiceLine[]> {
      const listed = await invoices.list.execute(query);
      return unitOfWork.run(tx =>
        listed
          .filter(({ patientInvoice }) => patientInvoice.labId === ctx.labId)
          .map(line => {
            const { patientId, labBusinessDay } = line.patientInvoice;
            const patient = patientOf(tx, ctx, patientId);
            return {
              ...line,
              patientName: patient?.name ?? null,
              patientPhone: patient?.phone ?? null,
              patientSex: patient?.sex ?? null,
              patientAge: patient && ageOn(patient.birth, labBusinessDay),
            };
          }),
      );
    },
  };
}

function hasResult({ lab }: UnitOfWorkTx, labTestId: string): boolean {
  const { stage, results } = foldTest(lab.records(labTestId), lab.chainChoices(labTestId));
  return stage !== 'not-done' && results.some(({ value }) => value.trim() !== '');
}

function patientOf({ patients }: UnitOfWorkTx, { labId }: UseCaseContext, patientId: string) {
  const patient = patients.findById(patientId);
  return patient?.labId === labId ? patient : null;
}
