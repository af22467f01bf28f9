// Works out the status of an invoice and its tests for the lab's lists. The result doesn't depend on the current time.
import {
  byInstant,
  type LabTestStage,
  type LabTestState,
  type PatientInvoiceMoneyState,
  type PatientInvoiceStatus,
  patientInvoiceStatus,
} from '@orvane/domain';
import { stateOf } from '../../invoicing/index.ts';
import type { ChainChoice, LabTestRecord, OrderTest, StoredPatientInvoiceHandover, WorkInvoiceInput } from '../../store/index.ts';
import { getCurrentTestState, isReleaseOrRevision } from '../standing-records.ts';

export interface FoldedTest {
  test: OrderTest;
  state: LabTestState;
  split: boolean;
  /**
   * The time when a user chose between the conflicting work of two computers, and so discarded a released result. Earlier reports
   * are outdated. Null if no released result was discarded.
   */
  chosenAnewAt: string | null;
}

export interface Standing {
  tests: FoldedTest[];
  money: PatientInvoiceMoneyState;
  /** The records of reports given to the patient. A printed or sent invoice doesn't count. */
  reports: StoredPatientInvoiceHandover[];
  stage: PatientInvoiceStatus;
}

/** All tests of an invoice with their current state, in the same sequence as in the lab orders. */
export function foldedTests({ orders, records, chainChoices }: WorkInvoiceInput): FoldedTest[] {
  const recordsOf = Map.groupBy(records, ({ labTestId }) => labTestId);
  const choicesOf = Map.groupBy(chainChoices, ({ labTestId }) => labTestId);
  return orders
    .flatMap(({ tests }) => tests)
    .map(test => foldedTest(test, recordsOf.get(test.id) ?? [], choicesOf.get(test.id) ?? []));
}

function foldedTest(test: OrderTest, records: readonly LabTestRecord[], choices: readonly ChainChoice[]): FoldedTest {
  const { split, state } = getCurrentTestState(records, choices);
  const latestChoice = choices.toSorted(byInstant(({ chosenAt }) => chosenAt)).at(-1);
  const lostRelease = records.filter(isReleaseOrRevision).length > state.version;
  return { test, state, split, chosenAnewAt: latestChoice && lostRelease ? latestChoice.chosenAt : null };
}

// Reading a list needs the status of the same invoice several times, so it is cached. This is safe because a `WorkInvoiceInput`
// never changes.
const known = new WeakMap<WorkInvoiceInput, Standing>();

/** The status of an invoice and its tests. Calculated once for each input, then cached. */
export function standing(input: WorkInvoiceInput): Standing {
  const before = known.get(input);
  if (before) return before;
  const worked = workOut(input);
  known.set(input, worked);
  return worked;
}

function workOut(input: WorkInvoiceInput): Standing {
  const tests = foldedTests(input);
  const money = stateOf(input.patientInvoice, input.patientInvoiceEvents);
  const reports = input.patientInvoiceHandovers.filter(({ document }) => document === 'patient-invoice-report');
  const stage = patientInvoiceStatus({
    cancelled: money.cancelled,
    handedOverComplete: tests.length > 0 && reports.some(report => isComplete(report, tests)),
    handedOverAny: reports.length > 0,
    stages: tests.map(listedStage),
  });
  return { tests, money, reports, stage };
}

/**
 * The stage that lists show for a test. If two computers each recorded a sample collection, the test counts as collected until a
 * user chooses one of the two records.
 */
export const listedStage = ({ state, split }: FoldedTest): LabTestStage =>
  split && state.stage === 'waiting' ? 'collected' : state.stage;

/**
 * Whether a report contains all tests of the invoice, each in its current released version. Tests marked as "Not done" are
 * ignored.
 */
export function isComplete(report: StoredPatientInvoiceHandover, tests: readonly FoldedTest[]): boolean {
  return tests.every(folded => {
    const { stage, version } = folded.state;
    return stage === 'released' ? versionInReport(report, folded) === version : stage === 'not-done';
  });
}

/**
 * The version of a test in a report, or null if the report doesn't contain the test. 0 means that the version in the report was
 * later discarded.
 */
export function versionInReport(report: StoredPatientInvoiceHandover, { test, chosenAnewAt }: FoldedTest): number | null {
  const given = report.tests.find(({ labTestId }) => labTestId === test.id);
  if (!given) return null;
  const setAside = chosenAnewAt !== null && Date.parse(report.occurredAt) < Date.parse(chosenAnewAt);
  return setAside ? 0 : given.version;
}

/** Whether an invoice still has tests to do or a report to hand over. */
export function inOpenWorkInvoices(input: WorkInvoiceInput): boolean {
  const { tests, money, stage } = standing(input);
  return !money.cancelled && stage !== 'handed-over' && tests.some(({ state }) => state.stage !== 'not-done');
}

/** The invoices that the lab works on in a day, oldest first: those of that day and unfinished earlier ones. */
export function workingClients(inputs: readonly WorkInvoiceInput[], day: string): WorkInvoiceInput[] {
  return inputs
    .filter(input => {
      const { labBusinessDay } = input.patientInvoice;
      if (labBusinessDay === day) return !standing(input).money.cancelled;
      return labBusinessDay < day && inOpenWorkInvoices(input);
    })
    .sort(byInstant(input => input.patientInvoice.placedAt));
}
