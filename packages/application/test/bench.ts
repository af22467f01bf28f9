// Sets up a lab with a real database for automated tests of laboratory work.
import type { ReportSetup, ResultEntry } from '@orvane/contracts';
import type { LabTestStage, LabTestState } from '@orvane/domain';
import { queuedLabLists } from '../../../src/core/repositories/queued-reads.ts';
import {
  AddSloBreachReason,
  ApproveTests,
  ChangeTestSource,
  ClaimTest,
  CollectSamples,
  foldTest,
  type LabTestRecord,
  MarkNotDone,
  ReadDocument,
  ReadTest,
  RecordPatientInvoiceHandover,
  RejectSample,
  Reopen,
  ReviseLabTest,
  SaveResults,
  type SeenTest,
  SendBack,
  SubmitTests,
  UndoCollection,
  WorkInvoiceList,
} from '../src/index.ts';
import { draftOf, type LabSetup, openTestLab } from './lab.ts';
import { ASHA, CHITRA, TESTS } from './small-lab.ts';

/** The PIN of every user in these tests. */
export const SECRET = '2468';

export const value = (code: string, text: string, fields: Partial<ResultEntry> = {}): ResultEntry => ({
  code,
  value: text,
  calculatedOverride: false,
  markOverride: null,
  ...fields,
});

export type TestBench = ReturnType<typeof openBench>;

/** Sets up a lab for automated tests. Results need approval, unless `setup` says otherwise. */
export function openBench(setup?: LabSetup & { report?: Partial<ReportSetup> | null }) {
  const lab = openTestLab(setup);
  const { clock, ids, store, as } = lab;
  const deps = {
    uow: store.unitOfWork,
    clock,
    ids,
    reportSetup: lab.reportSetup,
    catalog: lab.counter.catalog,
    sensitive: { confirm: async (secret: string) => secret === SECRET },
  };
  const commands = {
    collect: new CollectSamples(deps),
    reject: new RejectSample(deps),
    undo: new UndoCollection(deps),
    claim: new ClaimTest(deps),
    sendBack: new SendBack(deps),
    markNotDone: new MarkNotDone(deps),
    reopen: new Reopen(deps),
    addBreachReason: new AddSloBreachReason(deps),
    changeSource: new ChangeTestSource(deps),
    save: new SaveResults(deps),
    submit: new SubmitTests(deps),
    approve: new ApproveTests(deps),
    revise: new ReviseLabTest(deps),
    handOver: new RecordPatientInvoiceHandover(deps),
    readTest: new ReadTest(deps),
    readDocument: new ReadDocument({ uow: deps.uow, invoicingSetup: lab.counter.setup }),
    lists: new WorkInvoiceList({ queries: queuedLabLists(store.labLists, store.queued), clock }),
  };

  const state = (labTestId: string): LabTestState =>
    foldTest(store.tx.lab.records(labTestId), store.tx.lab.chainChoices(labTestId));
  /**
   * Returns the ids that a screen sends with a command. `expectedLatestId`, the id of the test's latest record, lets the command
   * check whether the screen was up to date.
   */
  const seen = (labTestId: string): SeenTest => ({ labTestId, expectedLatestId: state(labTestId).latestId });

  /** Runs all commands that bring a waiting haemoglobin test to a stage. Its sample is collected at the current time. */
  async function bring(labTestId: string, stage: LabTestStage): Promise<string> {
    const steps: Partial<Record<LabTestStage, () => Promise<unknown>>> = {
      collected: () =>
        commands.collect.execute(as(), { labTestIds: [labTestId], collectedBy: ASHA, collectedAt: clock.now().toISOString() }),
      'in-progress': () => commands.save.execute(as(), { ...seen(labTestId), results: [value('HB', '14.2')], remark: '' }),
      submitted: () => commands.submit.execute(as(), { tests: [seen(labTestId)] }),
      released: () => commands.approve.execute(as(CHITRA), { tests: [seen(labTestId)], secret: SECRET }),
    };
    if (stage === 'not-done') await commands.markNotDone.execute(as(), { labTestId, reason: 'Too little sample' });
    else {
      for (const [reached, step] of Object.entries(steps)) {
        if (stage === 'waiting') break;
        await step();
        if (reached === stage) break;
      }
    }
    return labTestId;
  }

  /**
   * Creates an invoice for a new patient, or for `patientId`. The returned function `test` takes the id of a catalog test, and
   * returns the id of the ordered lab test.
   */
  async function order(items: string[] = [TESTS.haemoglobin], patientId?: string) {
    const { patientInvoiceId } = await lab.place(draftOf(patientId ?? (await lab.register()), items));
    const tests = store.tx.lab.ordersOfPatientInvoice(patientInvoiceId).flatMap(opened => opened.tests);
    const test = (catalogTestId: string = TESTS.haemoglobin): string => {
      const found = tests.find(({ content }) => content.testId === catalogTestId);
      if (!found) throw new Error('The invoice has no such test');
      return found.id;
    };
    return { patientInvoiceId, test };
  }

  return {
    ...lab,
    ...commands,
    state,
    seen,
    bring,
    order,

    /** Orders haemoglobin for a new patient and brings the test to this stage. */
    testAt: async (stage: LabTestStage): Promise<string> => bring((await order()).test(), stage),

    /** Stores records of other computers, as a sync would. */
    pull: (...records: LabTestRecord[]) =>
      store.unitOfWork.run(tx => {
        for (const record of records) tx.lab.addRecord(record);
      }),
  };
}
