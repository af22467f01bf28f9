// The back end's functions for the laboratory: its lists, and every step of a test from the sample to the released result. All of
// them work offline.
import {
  AddSloBreachReason,
  ApproveTests,
  ChangeTestSource,
  ClaimTest,
  CollectSamples,
  type LabTestView,
  MarkNotDone,
  patientInvoiceReportSignatoriesFor,
  ReadTest,
  RejectSample,
  Reopen,
  ReviseLabTest,
  SaveResults,
  SendBack,
  type SessionManager,
  SubmitTests,
  type TestView,
  UndoCollection,
  type UseCaseContext,
  WorkInvoiceList,
} from '@orvane/application';
import { type CoreParts, run } from './core-parts.ts';
import { directoryNames, directoryStaff } from './repositories/directory.ts';
import { queuedLabLists } from './repositories/queued-reads.ts';

export type LabCore = ReturnType<typeof labCore>;

export function labCore({ stores, writers, clock, ids, held, contexts }: CoreParts, session: SessionManager) {
  const { db, labLists, queued, unitOfWork } = stores;
  const deps = {
    uow: writers,
    clock,
    ids,
    reportSetup: held.reportSetup,
    catalog: held.catalog,
    sensitive: { confirm: (secret: string) => session.confirmSensitive(secret) },
  };
  const lists = new WorkInvoiceList({ queries: queuedLabLists(labLists, queued), clock });
  const tests = new ReadTest({ uow: unitOfWork });

  return {
    context: contexts.lab,

    /** The invoices of one day, or of today if the day is null. */
    workInvoiceList: lists.pageOf.bind(lists),
    completeFrom: lists.completeFrom.bind(lists),
    findPatientInvoice: lists.find.bind(lists),
    openWorkInvoices: lists.openWorkInvoices.bind(lists),
    worklist: lists.worklist.bind(lists),
    run: lists.run.bind(lists),
    sourceDay: lists.sourceDay.bind(lists),
    patientHistory: lists.patientHistory.bind(lists),
    patientRecord: lists.patientRecord.bind(lists),
    /** The staff who work at the lab now, sorted by name. */
    staff: () => queued(() => directoryStaff(db)),

    async test(ctx: UseCaseContext, labTestId: string): Promise<LabTestView> {
      const view = await tests.execute(ctx, labTestId);
      const names = await queued(() => directoryNames(db, peopleIn(view)));
      const setup = await held.reportSetup.current();
      const lacksSignatory =
        Boolean(setup?.patientInvoiceReportSignatories?.length) &&
        patientInvoiceReportSignatoriesFor(setup, view.test.departmentCode, ctx.actorId).length === 0;
      return { ...view, staffNames: Object.fromEntries(names), lacksSignatory };
    },

    collect: run(new CollectSamples(deps)),
    reject: run(new RejectSample(deps)),
    undoCollection: run(new UndoCollection(deps)),
    claim: run(new ClaimTest(deps)),
    save: run(new SaveResults(deps)),
    submit: run(new SubmitTests(deps)),
    approve: run(new ApproveTests(deps)),
    sendBack: run(new SendBack(deps)),
    revise: run(new ReviseLabTest(deps)),
    notDone: run(new MarkNotDone(deps)),
    reopen: run(new Reopen(deps)),
    sloBreachReason: run(new AddSloBreachReason(deps)),
    /** The first argument must include the user's `permissions`, because this function checks them. */
    changeTestSource: run(new ChangeTestSource(deps)),
  };
}

/** The ids of everyone who wrote the test's records or collected its samples. */
function peopleIn({ records, chains }: TestView): string[] {
  return [...records, ...(chains ?? []).flatMap(chain => chain.records)].flatMap(record =>
    'collectedBy' in record ? [record.staffId, record.collectedBy] : [record.staffId],
  );
}
