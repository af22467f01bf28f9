// Tests how a user settles conflicts in the window, after two computers made changes at the same time.
import { patientDetailsOf } from '@orvane/domain';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { setUpTestComputer, type TestComputer } from '../../src/core/sync/test/enrol.ts';
import { demoId } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask, everythingSent, openAtWork } from './at-work.ts';

const SURESH = demoId('staff', 'suresh');
const ASHA = aPatient({ name: 'Asha Pillai' });

/**
 * Both tests share these two computers and their server, and they run in order. The first has to
 * leave nothing unsettled, since the second expects Home to show exactly one flag.
 */
let work: AtWork;
let other: TestComputer;
beforeAll(async () => {
  work = await openAtWork('meera');
  other = await setUpTestComputer(work.server);
});
afterAll(() => other?.close());

/**
 * The order matters: the window's computer sends its changes first, and only then does the other
 * one sync. The other way round, that sync could finish before the changes were on the server.
 */
const inStep = async () => {
  await everythingSent(work.page);
  await other.sync.runOnce();
};

/** Makes changes on both computers, while the window's computer can't receive those of the other one. */
async function apart(here: () => Promise<unknown>, there: () => Promise<unknown>): Promise<void> {
  // Watching starts before the sync does, so that the pull can't slip by unrecorded.
  const asked = work.server.traffic.watch();
  const letGo = work.server.traffic.hold('GET /sync/pull');
  const passing = ask(work.page, 'syncNow');
  // Once the window's pull has been seen on its way, nothing that the other computer does from
  // here on reaches the window before letGo is called.
  await expect.poll(() => asked.some(({ path }) => path === '/sync/pull')).toBe(true);
  await there();
  // This sync isn't awaited yet, because its own pull is held too and it could not finish. A
  // pending count of 0 is enough: the other computer's changes have left it before the window's
  // computer makes its own.
  const otherPassing = other.sync.runOnce();
  await expect.poll(async () => (await other.sync.status()).pending).toBe(0);
  await here();
  letGo();
  // Both syncs can finish only after letGo, so they are awaited last. A failure in either one
  // fails the test here.
  await Promise.all([passing, otherPassing]);
}

it('settles the changes of a patient that two computers made at the same time', async () => {
  const { page } = work;
  const { patientId } = await ask(page, 'registerPatient', ASHA);
  await inStep();
  const [patient] = await ask(page, 'listPatients', { limit: 1 });
  if (!patient) throw new Error('The patient is not listed');
  // Both updates pass this same version and these same details as what the user saw. Neither
  // change is therefore based on the other, which is what makes them a conflict.
  const seen = { version: patient.version, details: patientDetailsOf(patient) };
  await apart(
    () => ask(page, 'updatePatient', patientId, seen, { ...ASHA, phone: '+91 98470 12345' }),
    async () => other.updatePatientDetails.execute(await other.as(SURESH), patientId, seen, { ...ASHA, name: 'Asha Pilla' }),
  );

  await page.getByRole('button', { name: 'Flags, 1' }).click();
  // The region carries the name without the last letter, so the other computer's change is the one
  // in force while the conflict is open.
  const conflict = page.getByRole('region', { name: 'Conflict for Asha Pilla' });
  await conflict.getByText('Last changed by Suresh Vettath').waitFor();
  // The cells come row by row, with this computer's value before the other's: first the two names,
  // then the new phone number and a dash, as the other computer gave none.
  const differing = conflict.getByRole('row', { name: /Differs/ }).getByRole('cell');
  expect(await differing.allInnerTexts()).toEqual(['Asha Pillai', 'Asha Pilla', '+91 98470 12345', '—']);
  await conflict.getByLabel('Why (optional)').fill('Her card says Pillai');
  await conflict.getByRole('button', { name: 'Apply my version' }).click();
  await conflict.waitFor({ state: 'detached' });
  // The exact name has no number after it, so no flag is left to settle.
  await page.getByRole('button', { name: 'Flags', exact: true }).waitFor();

  await inStep();
  // The version applied in the window has to win on the other computer as well: the full name is
  // back, and the phone number has arrived with it.
  expect(other.store.tx.patients.findById(patientId)).toMatchObject({ name: 'Asha Pillai', phone: '+91 98470 12345' });
});

it('settles a flag on Home about a payment that was taken twice', async () => {
  const { page } = work;
  const meera = await other.as(demoId('staff', 'meera'));
  const [test] = await other.invoicing.findItems(meera, 'CBC');
  const [patient] = await ask(page, 'listPatients', { limit: 1 });
  if (!test || !patient) throw new Error('There is nothing to bill');
  const { patientInvoiceId, balanceDuePaise } = await other.invoicing.place(meera, {
    patientId: patient.id,
    patientInvoiceChannelId: demoId('channel', 'walk-in'),
    clientId: null,
    patientInvoiceDoctorId: null,
    patientInvoiceDoctorName: null,
    tags: [],
    items: [{ kind: test.kind, itemId: test.itemId, priority: 'routine', tags: [] }],
    discount: null,
    serviceChargePaise: null,
    patientPayments: [],
    clientPays: null,
  });
  // The other computer placed the invoice, so it must send it before the window's computer syncs.
  // Otherwise the window would have no invoice to take a payment for.
  await other.sync.runOnce();
  await ask(page, 'syncNow');
  // Each computer takes the whole balance, one in cash and one by UPI, so the invoice ends up paid
  // twice over.
  await apart(
    () => ask(page, 'takePatientPayment', patientInvoiceId, 'cash', balanceDuePaise),
    () => other.invoicing.takePatientPayment(meera, { patientInvoiceId, modeCode: 'upi', amountPaise: balanceDuePaise }),
  );

  await page.getByRole('button', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'Flags: 1, Record to look at' }).click();
  await page.getByRole('button', { name: /^Mark settled: Paid more than due/ }).click();
  // No field is clicked first: the focus must already be in the note after the button is used.
  await page.keyboard.type('Gave the cash back');
  await page.keyboard.press('Enter');
  await page.getByRole('region', { name: 'Detail' }).getByText('Gave the cash back').waitFor();
  await page.getByText('1 in all').waitFor();
  await page.getByRole('button', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'Flags: 0, Nothing to look at' }).waitFor();

  await inStep();
  // The list must hold this one flag and nothing else, so the patient conflict of the first test
  // is not part of it.
  await expect
    .poll(async () => (await other.flags.list(meera)).map(({ settled }) => settled?.note))
    .toEqual(['Gave the cash back']);
});
