// What an invoice's place on the lab's lists follows from, whatever the time.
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
import { isRelease, testStanding } from '../standing-records.ts';

export interface FoldedTest {
  test: OrderTest;
  state: LabTestState;
  split: boolean;
  /** When a choice between two computers' work set a release aside: no report from before then gave what stands now. */
  chosenAnewAt: string | null;
}

export interface Standing {
  tests: FoldedTest[];
  money: PatientInvoiceMoneyState;
  /** The handovers of reports; an invoice given on paper is none. */
  reports: StoredPatientInvoiceHandover[];
  stage: PatientInvoiceStatus;
}

/** Every test of an invoice, the first order's first. */
export function foldedTests({ orders, records, chainChoices }: WorkInvoiceInput): FoldedTest[] {
  const recordsOf = Map.groupBy(records, ({ labTestId }) => labTestId);
  const choicesOf = Map.groupBy(chainChoices, ({ labTestId }) => labTestId);
  return orders
    .flatMap(({ tests }) => tests)
    .map(test => foldedTest(test, recordsOf.get(test.id) ?? [], choicesOf.get(test.id) ?? []));
}

function foldedTest(test: OrderTest, records: readonly LabTestRecord[], choices: readonly ChainChoice[]): FoldedTest {
  const { split, state } = testStanding(records, choices);
  const latestChoice = choices.toSorted(byInstant(({ chosenAt }) => chosenAt)).at(-1);
  const lostRelease = records.filter(isRelease).length > state.version;
  return { test, state, split, chosenAnewAt: latestChoice && lostRelease ? latestChoice.chosenAt : null };
}

// A read judges an invoice for the open band, the worklist and its line. An input never changes, so once is enough.
const known = new WeakMap<WorkInvoiceInput, Standing>();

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

/** A test that two computers took the sample of waits for a choice between their work, and for no sample. */
export const listedStage = ({ state, split }: FoldedTest): LabTestStage =>
  split && state.stage === 'waiting' ? 'collected' : state.stage;

/** Did one report hold every test that was done, each in the version released now? */
export function isComplete(report: StoredPatientInvoiceHandover, tests: readonly FoldedTest[]): boolean {
  return tests.every(folded => {
    const { stage, version } = folded.state;
    return stage === 'released' ? versionGiven(report, folded) === version : stage === 'not-done';
  });
}

/** The version of a test that a report gave, 0 for one set aside since; null when the report didn't hold the test. */
export function versionGiven(report: StoredPatientInvoiceHandover, { test, chosenAnewAt }: FoldedTest): number | null {
  const given = report.tests.find(({ labTestId }) => labTestId === test.id);
  if (!given) return null;
  const setAside = chosenAnewAt !== null && Date.parse(report.occurredAt) < Date.parse(chosenAnewAt);
  return setAside ? 0 : given.version;
}

/** Is there still work for the lab or a report to give? Asked of invoices of earlier days. */
export function inOpenWorkInvoices(input: WorkInvoiceInput): boolean {
  const { tests, money, stage } = standing(input);
  return !money.cancelled && stage !== 'handed-over' && tests.some(({ state }) => state.stage !== 'not-done');
}

/** What the lab works on in a day: its invoices and those that earlier days left open, in the order billed. */
export function workingClients(inputs: readonly WorkInvoiceInput[], day: string): WorkInvoiceInput[] {
  return inputs
    .filter(input => {
      const { labBusinessDay } = input.patientInvoice;
      if (labBusinessDay === day) return !standing(input).money.cancelled;
      return labBusinessDay < day && inOpenWorkInvoices(input);
    })
    .sort(byInstant(input => input.patientInvoice.placedAt));
}
