import {
  ageOn,
  billedPatient,
  CLOCK_DIFFERENCE_MS,
  calendarDate,
  DomainError,
  type LabTestState,
  type PatientState,
  type RulesPatient,
  rulesPatient,
} from '@orvane/domain';
import type {
  ChainChoice,
  LabOrder,
  LabTestRecord,
  OrderTest,
  StoredPatientInvoice,
  UnitOfWorkTx,
  UseCaseContext,
} from '../store/index.ts';
import { getCurrentTestState, isReleaseOrRevision } from './standing-records.ts';

/** A lab test with all its records on this computer, including those that weren't sent to the server yet. */
export interface LoadedTest {
  order: LabOrder;
  test: OrderTest;
  patientInvoice: StoredPatientInvoice;
  /**
   * All records of the test, in the order stored. If two computers changed the test independently, a user chooses whose changes
   * to keep. The discarded records are included too.
   */
  records: LabTestRecord[];
  choices: ChainChoice[];
  split: boolean;
  state: LabTestState;
}

export function loadTest(
  { lab, patientInvoices }: Pick<UnitOfWorkTx, 'lab' | 'patientInvoices'>,
  { labId }: Pick<UseCaseContext, 'labId'>,
  labTestId: string,
): LoadedTest {
  const order = lab.orderOfTest(labTestId);
  const test = order?.tests.find(({ id }) => id === labTestId);
  if (!order || !test || order.labId !== labId) throw new DomainError('TEST_NOT_FOUND', 'No such test on this computer.');
  const patientInvoice = patientInvoices.findPatientInvoice(order.patientInvoiceId);
  if (!patientInvoice) {
    throw new DomainError('PATIENT_INVOICE_NOT_FOUND', 'The invoice of this test is not on this computer.');
  }
  const records = lab.records(labTestId);
  const choices = lab.chainChoices(labTestId);
  return { order, test, patientInvoice, records, choices, ...getCurrentTestState(records, choices) };
}

/** Throws if two computers changed the test independently. A user must first choose whose work counts. */
export function checkWhole({ split }: Pick<LoadedTest, 'split'>): void {
  if (!split) return;
  throw new DomainError('TEST_SPLIT', 'This test was worked on two computers. Choose which work stands first.');
}

/**
 * Throws if the test has changed since the user's screen loaded it. `expectedLatestId` is the latest record on that screen, or
 * null for none.
 */
export function checkExpected(loaded: Pick<LoadedTest, 'split' | 'state'>, expectedLatestId: string | null): void {
  checkWhole(loaded);
  if (loaded.state.latestId === expectedLatestId) return;
  throw new DomainError('LAB_STALE', 'Another computer changed this test first.');
}

/**
 * The time to record for a new step of a test. It is later than the steps before, even if another computer recorded them and its
 * clock is ahead. Otherwise a correction would seem older than the results that it replaces. Steps that are recorded too far in
 * the future are ignored, because that clock was wrong.
 */
export const getNewRecordTime = ({ records }: Pick<LoadedTest, 'records'>, now: Date): Date =>
  getTimeAfter(
    records.map(({ occurredAt }) => occurredAt),
    now,
  );

/**
 * The time to record for a release or revision. It is later than the sample's collection and than earlier releases, but not always
 * later than the entry of the results. The report shows this time, so it shouldn't follow another computer's clock.
 */
export function getReleaseTime({ records }: Pick<LoadedTest, 'records'>, now: Date): Date {
  const earlier = records.flatMap(record => {
    if (record.type === 'LabTestSampleCollected') return record.collectedAt;
    return isReleaseOrRevision(record) ? record.occurredAt : [];
  });
  return getTimeAfter(earlier, now);
}

function getTimeAfter(instants: readonly string[], now: Date): Date {
  const earlier = instants.map(instant => Date.parse(instant)).filter(at => at <= now.getTime() + CLOCK_DIFFERENCE_MS);
  return new Date(Math.max(now.getTime(), ...earlier.map(at => at + 1)));
}

/**
 * The fields of every record about a test. Each record stores one step, such as the collection of the sample or the release of
 * the results.
 */
export const labTestRecordBase = (
  { timeZone }: { timeZone: string },
  loaded: Pick<LoadedTest, 'test' | 'records'>,
  now: Date,
) => ({
  labTestId: loaded.test.id,
  labBusinessDay: calendarDate(getNewRecordTime(loaded, now), timeZone),
});

/** The fields that a new record of a test needs. `after` is the id of the test's latest record, which the new one follows. */
export const recordBase = (ctx: { timeZone: string }, loaded: Pick<LoadedTest, 'test' | 'records' | 'state'>, now: Date) => ({
  ...labTestRecordBase(ctx, loaded, now),
  after: loaded.state.latestId,
});

/** The fields that a release or revision needs. They are those of `recordBase`, but with the day of the release time. */
export const releaseBase = (ctx: { timeZone: string }, loaded: Pick<LoadedTest, 'test' | 'records' | 'state'>, now: Date) => ({
  ...recordBase(ctx, loaded, now),
  labBusinessDay: calendarDate(getReleaseTime(loaded, now), ctx.timeZone),
});

/**
 * Returns the patient of an invoice. Throws if the patient isn't on this computer yet, because results can't be checked or
 * printed without the patient's details.
 */
export function requireInvoicePatient(
  { patients }: Pick<UnitOfWorkTx, 'patients'>,
  { patientId }: Pick<StoredPatientInvoice, 'patientId'>,
): PatientState {
  const patient = patients.findById(patientId);
  if (!patient) throw new DomainError('PATIENT_NOT_HELD', 'The patient of this invoice is not on this computer yet.');
  return patient;
}

/** The sex and age by which a test's values are judged: those recorded at billing. */
export function patientOf(
  tx: Pick<UnitOfWorkTx, 'patients'>,
  { order, patientInvoice }: Pick<LoadedTest, 'order' | 'patientInvoice'>,
): RulesPatient {
  const { sex, birth } = requireInvoicePatient(tx, patientInvoice);
  return rulesPatient(billedPatient(order.patient, { sex, age: ageOn(birth, patientInvoice.labBusinessDay) }));
}
