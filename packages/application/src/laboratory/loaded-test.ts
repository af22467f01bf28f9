import {
  ageOn,
  billedPatient,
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
import { testStanding } from './standing-records.ts';

/** A lab test with all that this computer holds of it, sent or not. */
export interface LoadedTest {
  order: LabOrder;
  test: OrderTest;
  patientInvoice: StoredPatientInvoice;
  /** Of every chain, in the order stored. */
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
  return { order, test, patientInvoice, records, choices, ...testStanding(records, choices) };
}

/** Nothing is built on a test's chains until a person has chosen one of them. */
export function checkWhole({ split }: Pick<LoadedTest, 'split'>): void {
  if (!split) return;
  throw new DomainError('TEST_SPLIT', 'This test was worked on two computers. Choose which work stands first.');
}

/** Refuses a change made on a screen that hasn't seen the test's latest record: null says that it saw none. */
export function checkExpected(loaded: Pick<LoadedTest, 'split' | 'state'>, expectedLatestId: string | null): void {
  checkWhole(loaded);
  if (loaded.state.latestId === expectedLatestId) return;
  throw new DomainError('LAB_STALE', 'Another computer changed this test first.');
}

/** What every record of a test says. */
export const onTestToday = ({ timeZone }: { timeZone: string }, { test }: Pick<LoadedTest, 'test'>, now: Date) => ({
  labTestId: test.id,
  labBusinessDay: calendarDate(now, timeZone),
});

/** What a record says that follows the test's latest one. */
export const recordBase = (ctx: { timeZone: string }, loaded: Pick<LoadedTest, 'test' | 'state'>, now: Date) => ({
  ...onTestToday(ctx, loaded, now),
  after: loaded.state.latestId,
});

/** The patient of an invoice: nothing is judged or printed for one made up in place of a patient not held yet. */
export function invoicedPatient(
  { patients }: Pick<UnitOfWorkTx, 'patients'>,
  { patientId }: Pick<StoredPatientInvoice, 'patientId'>,
): PatientState {
  const patient = patients.findById(patientId);
  if (!patient) throw new DomainError('PATIENT_NOT_HELD', 'The patient of this invoice is not on this computer yet.');
  return patient;
}

/** The patient that a test's values are judged by: as at invoicing. */
export function patientOf(
  tx: Pick<UnitOfWorkTx, 'patients'>,
  { order, patientInvoice }: Pick<LoadedTest, 'order' | 'patientInvoice'>,
): RulesPatient {
  const { sex, birth } = invoicedPatient(tx, patientInvoice);
  return rulesPatient(billedPatient(order.patient, { sex, age: ageOn(birth, patientInvoice.labBusinessDay) }));
}
