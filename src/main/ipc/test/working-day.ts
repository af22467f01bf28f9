// Creates records at the demo lab by sending the same requests as the application's window. Automated tests need these records to
// try every request.
import type { EntryInput, SeenTest } from '@orvane/application';
import type { ResultEntry } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { DEMO_PASSWORD, demoId } from '../../../../dev/lab-server/src/demo/index.ts';
import { draftOf } from '../../../../dev/lab-server/test/draft.ts';

/**
 * Maps each step of the laboratory's work to the short code of the lab test with which automated tests try this step. For
 * example, they collect the sample of "HB". Each of these lab tests has one result, with the same code.
 */
const WAITING = {
  collecting: 'HB',
  rejecting: 'ESR',
  uncollecting: 'RETIC',
  claiming: 'AEC',
  moving: 'PHOS',
  stopping: 'URIC',
  reopening: 'CA',
  entering: 'UREA',
  submitting: 'MG',
  approving: 'CRP',
  sendingBack: 'TSH',
  revising: 'FERR',
  printing: 'PSA',
} as const;
type Step = keyof typeof WAITING;

export const resultOf = (step: Step): ResultEntry => ({
  code: WAITING[step],
  value: '12',
  calculatedOverride: false,
  markOverride: null,
});

export const IMAGE = {
  type: 'image/png',
  base64: 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
} as const;

export type WorkingDay = Awaited<ReturnType<typeof createWorkingDay>>;

/**
 * Creates the records that automated tests need to try every request. The user must have all permissions. `otherComputerId` is a
 * second computer of the lab. The tests block this second computer, because the computer that they use must keep working.
 */
export async function createWorkingDay(api: Bridge, otherComputerId: string) {
  const today = calendarDate(new Date(), 'Asia/Kolkata');
  const moving = { testId: demoId('test', WAITING.moving), vendorId: demoId('vendor', 'Sahyadri Reference Laboratory') };
  await api.addTestSourceRate({ ...moving, costPaise: 9000, fromDay: today, note: null });
  const { id: newStaffId } = await api.saveStaff({ name: 'Sajna Kavalam', staffRoleIds: [] });
  const { id: newStaffRoleId } = await api.saveStaffRole({ name: 'Trainee', permissions: [] });
  const { id: letterheadId } = await api.newLetterhead({ name: 'Plain', from: { template: 'band' } });
  const { useLetterhead: putInForce } = api;
  await putInForce(letterheadId);
  const { assetId: letterheadPictureId } = await api.addLetterheadPicture(IMAGE);
  await api.syncNow();

  const birth = { year: 1959, month: 4, day: 2 };
  const patient = { name: 'Ammini Kuttanad', sex: 'female', birth, phone: '55500 00101', address: null } as const;
  const { patientId } = await api.registerPatient({ ...patient, age: { value: 67, unit: 'years' } });
  const patientPayments = [{ modeCode: 'cash', amountPaise: 5000 }];
  const placed = await api.placePatientInvoice(draftOf(patientId, Object.values(WAITING), { patientPayments }));
  const draft = draftOf(patientId, ['CBC'], { patientPayments });
  const toCancel = await api.placePatientInvoice(draft);
  const enter = async () => (await api.recordEntry(expense(today))).id;
  const left = {
    today,
    patientId,
    patient,
    patientInvoiceId: placed.patientInvoiceId,
    tests: await workOnTests(api),
    draft,
    draftTotalPaise: toCancel.totals.totalPaise,
    toCancelId: toCancel.patientInvoiceId,
    toVoidId: await enter(),
    toCorrectId: await enter(),
    newStaffId,
    newStaffRoleId,
    letterheadId,
    letterheadPictureId,
    otherComputerId,
  };
  await api.syncNow();
  return left;
}

export const expense = (labBusinessDay: string): EntryInput => ({
  kind: 'expense',
  labBusinessDay,
  categoryId: demoId('expense', 'tea'),
  payee: 'Jetty tea stall',
  amountPaise: 1800,
  modeCode: 'cash',
  drawer: true,
  note: null,
  vendorId: null,
});

/**
 * Prepares one lab test for each step in `WAITING`. For example, the test for `approving` gets results that wait for approval.
 * Returns the ids of each lab test and of its latest record, for use in later requests.
 */
async function workOnTests(api: Bridge): Promise<Record<Step, SeenTest>> {
  const { lines } = await api.workInvoiceList();
  const tests = lines.flatMap(line => line.tests);
  const idOf = (step: Step): string => {
    const test = tests.find(({ shortCode }) => shortCode === WAITING[step]);
    if (!test) throw new Error(`No invoice of today has ${WAITING[step]}`);
    return test.labTestId;
  };
  const seen = async (step: Step): Promise<SeenTest> => {
    const labTestId = idOf(step);
    return { labTestId, expectedLatestId: (await api.test(labTestId)).state.latestId };
  };
  const seenOf = (steps: Step[]) => Promise.all(steps.map(seen));

  const approved: Step[] = ['revising', 'printing'];
  const submitted: Step[] = ['approving', 'sendingBack', ...approved];
  const entered: Step[] = ['submitting', ...submitted];
  const collected: Step[] = ['rejecting', 'uncollecting', 'claiming', 'moving', 'entering', ...entered];
  await api.collect(collected.map(idOf), demoId('staff', 'jomon'), new Date().toISOString());
  for (const step of entered) await api.save(idOf(step), (await seen(step)).expectedLatestId, [resultOf(step)], '');
  await api.submit(await seenOf(submitted));
  await api.approve(await seenOf(approved), DEMO_PASSWORD);
  await api.notDone(idOf('reopening'), 'No sample came');

  const steps = Object.keys(WAITING) as Step[];
  const waiting = await Promise.all(steps.map(async step => [step, await seen(step)] as const));
  return Object.fromEntries(waiting) as Record<Step, SeenTest>;
}
