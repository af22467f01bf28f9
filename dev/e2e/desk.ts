// Starts a second computer of the lab for automated tests. Patients are billed and samples are collected there, while the test
// uses the first computer's window.
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { type ComputerOptions, setUpTestComputer, type TestComputer } from '../../src/core/sync/test/enrol.ts';
import { DEMO_PASSWORD, demoId } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask } from './at-work.ts';

export const staff = (username: string): string => demoId('staff', username);

export interface Billed {
  patientInvoiceId: string;
  /** The ids of the lab tests, in the same order as the `codes` that were billed. */
  labTestIds: string[];
}

interface Billing {
  codes: readonly string[];
  phone?: string;
  isPaid?: boolean;
  /** If true, the samples aren't collected yet, so that an automated test can collect them in the application's window. */
  isWaiting?: boolean;
}

/** The result of a test with a single value: the value's code, and what was entered. */
export type SingleValue = readonly [code: string, value: string];

export interface Desk extends TestComputer {
  /** Bills the tests in `billing.codes` for a new patient. It also collects the samples, unless `billing.isWaiting` is set. */
  bill(name: string, billing: Billing): Promise<Billed>;
  /** Enters one value for each billed test, and submits all of them. */
  submit(billed: Billed, ...values: readonly SingleValue[]): Promise<void>;
  /** Enters, submits and approves one value for each billed test. */
  release(billed: Billed, ...values: readonly SingleValue[]): Promise<void>;
  /** Syncs both computers, so that each has the other's changes. */
  share(): Promise<void>;
}

/** Simulates a second computer of the lab. Set its clock back to create lab tests that are already past their target time. */
export async function openDesk(work: AtWork, clock: ComputerOptions['clock'] = { now: () => new Date() }): Promise<Desk> {
  const desk = await setUpTestComputer(work.server, { clock });
  await desk.sync.runOnce();
  const meera = await desk.as(staff('meera'));

  async function itemFor(code: string) {
    const [found] = await desk.invoicing.findItems(meera, code);
    if (!found) throw new Error(`The lab does not sell ${code}`);
    return { kind: found.kind, itemId: found.itemId, priority: 'routine' as const, tags: [] };
  }
  async function share() {
    await desk.sync.runOnce();
    await ask(work.page, 'syncNow');
    await desk.sync.runOnce();
  }
  async function submit({ labTestIds }: Billed, ...values: readonly SingleValue[]) {
    const faiz = await desk.as(staff('faiz'));
    const tests = [];
    for (const [index, labTestId] of labTestIds.entries()) {
      const [code, value] = values[index] ?? [];
      if (!code || value === undefined) throw new Error('A test has no value');
      const { state } = await desk.lab.test(faiz, labTestId);
      const { id } = await desk.lab.save(faiz, {
        labTestId,
        expectedLatestId: state.latestId,
        results: [{ code, value, calculatedOverride: false, markOverride: null }],
        remark: '',
      });
      tests.push({ labTestId, expectedLatestId: id });
    }
    await desk.lab.submit(faiz, { tests });
    await share();
  }
  return {
    ...desk,
    share,
    submit,
    async release(billed, ...values) {
      await submit(billed, ...values);
      const tests = billed.labTestIds.map(async labTestId => {
        const { state } = await ask(work.page, 'test', labTestId);
        return { labTestId, expectedLatestId: state.latestId };
      });
      await ask(work.page, 'approve', await Promise.all(tests), DEMO_PASSWORD);
    },
    async bill(name, { codes, phone, isPaid = false, isWaiting = false }) {
      const { patientId } = await desk.registerPatient.execute(meera, aPatient({ name, phone: phone ?? null }));
      const { patientInvoiceId, balanceDuePaise } = await desk.invoicing.place(meera, {
        patientId,
        patientInvoiceChannelId: demoId('channel', 'walk-in'),
        clientId: null,
        patientInvoiceDoctorId: null,
        patientInvoiceDoctorName: null,
        tags: [],
        items: await Promise.all(codes.map(itemFor)),
        discount: null,
        serviceChargePaise: null,
        patientPayments: [],
        clientPays: null,
      });
      if (isPaid) {
        await desk.invoicing.takePatientPayment(meera, { patientInvoiceId, modeCode: 'cash', amountPaise: balanceDuePaise });
      }
      const { tests } = await desk.documents.report(meera, patientInvoiceId);
      const labTestIds = tests.map(({ test }) => test.id);
      if (!isWaiting) {
        await desk.lab.collect(meera, { labTestIds, collectedBy: staff('jomon'), collectedAt: clock.now().toISOString() });
      }
      return { patientInvoiceId, labTestIds };
    },
  };
}
