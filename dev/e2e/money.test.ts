// An invoice's money on its way through the real window: what the database holds afterwards, and what the server is sent.
import { beforeAll, expect, it } from 'vitest';
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { DEMO_PASSWORD, demoId } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask, everythingSent, logIn, logOut, lookUp, openAtWork, refreshList } from './at-work.ts';
import { openDesk, staff } from './desk.ts';

let work: AtWork;
/** Of the test that every invoice here is for. */
let price: number;
beforeAll(async () => {
  work = await openAtWork('meera');
  price = (await findTest()).pricePaise;
});

async function findTest() {
  const [test] = await ask(work.page, 'findItems', 'CBC');
  if (!test) throw new Error('The lab does not sell it');
  return test;
}

/** Bills someone new, with a discount in basis points, and opens the invoice from their visits. */
async function bill(name: string, basisPoints = 0): Promise<string> {
  const { page } = work;
  const { kind, itemId } = await findTest();
  const { patientId } = await ask(page, 'registerPatient', aPatient({ name }));
  const { patientInvoiceId } = await ask(page, 'placePatientInvoice', {
    patientId,
    patientInvoiceChannelId: demoId('channel', 'walk-in'),
    clientId: null,
    patientInvoiceDoctorId: demoId('doctor', 'Dr Nila Karthikappally'),
    patientInvoiceDoctorName: null,
    tags: [],
    items: [{ kind, itemId, priority: 'routine', tags: [] }],
    discount: basisPoints === 0 ? null : { kind: 'percent', basisPoints, reasonCode: 'senior', note: null },
    serviceChargePaise: null,
    patientPayments: [],
    clientPays: null,
  });
  return patientInvoiceId;
}

async function openInvoice(name: string) {
  const { page } = work;
  // Afresh, since the last invoice may still be open there.
  await page.getByRole('button', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'Front desk' }).click();
  await page.getByRole('button', { name: 'Patients', exact: true }).click();
  await page.getByLabel('Search patients').fill(name);
  await page.getByRole('region', { name: 'Patient', exact: true }).getByText(name).waitFor();
  await page.getByRole('button', { name: /^Open invoice/ }).click();
  await page.getByRole('region', { name: /^Money on invoice/ }).waitFor();
}

async function changeTo(username: string, before: string) {
  await logOut(work.page, before);
  await logIn(work.page, username);
}

const rupees = (paise: number) => `₹${(paise / 100).toLocaleString('en-IN')}`;

/** The money records of an invoice, as this computer holds them. */
const held = async (patientInvoiceId: string) => (await ask(work.page, 'getPatientInvoice', patientInvoiceId)).records;

/** What reached the server of an invoice's money, once nothing waits to be sent. */
async function sent(patientInvoiceId: string) {
  await everythingSent(work.page);
  return work.server.lab.log.entries
    .map(({ type, payload }) => ({ type, ...(payload as { patientInvoiceId?: string }) }))
    .filter(entry => entry.patientInvoiceId === patientInvoiceId && /Payment|Refund|Cancelled|Decided/.test(entry.type));
}

it('takes a payment by two keys, once', async () => {
  const { page } = work;
  const id = await bill('Asha Pillai');
  await openInvoice('Asha Pillai');
  await page.keyboard.press('p');
  for (let times = 0; times < 3; times++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await page.getByText(`Payment ${rupees(price)} · Cash`).waitFor();
  expect(await page.getByRole('button', { name: /^Take/ }).count()).toBe(0);
  const payment = { type: 'PatientPaymentTaken', amountPaise: price, modeCode: 'cash' };
  expect([await held(id), await sent(id)]).toMatchObject([[payment], [payment]]);
});

it('gives a part back, within the person’s limit', async () => {
  const { page } = work;
  const id = await bill('Bindu Thomas');
  await ask(page, 'takePatientPayment', id, 'cash', price);
  await openInvoice('Bindu Thomas');
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Refund' }).click();
  await page.keyboard.type('600');
  await page.getByText('An admin can refund this. Your limit is ₹500.').waitFor();
  await page.getByLabel('Amount to refund').fill('50');
  await page.getByLabel('Reason').fill('Charged for a home visit');
  await page.keyboard.press('Enter');
  await page.getByText('Refund ₹50 · Cash · Charged for a home visit').waitFor();
  const refund = { type: 'PatientRefundGiven', amountPaise: 5000, modeCode: 'cash', reason: 'Charged for a home visit' };
  expect((await held(id)).slice(1)).toMatchObject([refund]);
  expect((await sent(id)).slice(1)).toMatchObject([refund]);
});

it('cancels an invoice for whoever proves who they are, and gives its money back', async () => {
  const { page } = work;
  const id = await bill('Celin Punnapra');
  await ask(page, 'takePatientPayment', id, 'upi', price);
  await openInvoice('Celin Punnapra');
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Cancel invoice' }).click();
  await page.keyboard.type('The patient could not stay');
  await page.keyboard.press('Enter');
  await page.getByLabel('Password or PIN').fill('not-her-password');
  await page.keyboard.press('Enter');
  await page.getByText('That is not right. Try again.').waitFor();
  expect(await held(id)).toHaveLength(1);
  await page.keyboard.type(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  // It is no visit any more, and shows its money alone.
  await page.getByRole('table', { name: 'Records' }).waitFor();
  await page.getByRole('button', { name: `Refund ${rupees(price)}` }).click();
  await page.getByLabel('Refund by').selectOption('UPI');
  await page.getByLabel('Reason').fill('Cancelled');
  await page.keyboard.press('Enter');
  await page.getByText(`Refund ${rupees(price)} · UPI · Cancelled`).waitFor();
  const records = [
    { type: 'PatientPaymentTaken', modeCode: 'upi' },
    { type: 'PatientInvoiceCancelled', reason: 'The patient could not stay' },
    { type: 'PatientRefundGiven', modeCode: 'upi', amountPaise: price },
  ];
  expect([await held(id), await sent(id)]).toMatchObject([records, records]);
  expect(await ask(page, 'getPatientInvoice', id)).toMatchObject({ state: { balanceDuePaise: 0, refundDuePaise: 0 } });
});

it('allows one discount and refuses another, and the desk asks for what is due then', async () => {
  const { page } = work;
  const refused = await bill('Fathima Purakkad', 2000);
  const allowed = await bill('Dinu Chennithala', 2000);
  await sent(allowed);
  await changeTo('anjali', 'Meera Chirakkal');
  await page.getByRole('button', { name: /^Discount requests: 2/ }).click();
  await page.getByRole('button', { name: /Dinu Chennithala$/ }).click();
  await refreshList(page);
  await lookUp(page);
  await page.keyboard.press('a');
  await page.getByRole('button', { name: /Dinu Chennithala$/ }).waitFor({ state: 'detached' });
  await lookUp(page);
  await page.keyboard.press('r');
  await page.getByRole('dialog', { name: 'Refuse the discount for Fathima Purakkad?' }).waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Refuse' }).click();
  await page.getByText('No discounts are waiting.').waitFor();

  const decided = (decision: string) => [{ type: 'PatientInvoiceDiscountDecided', decision }];
  await expect.poll(() => held(allowed)).toMatchObject(decided('approved'));
  await expect.poll(() => held(refused)).toMatchObject(decided('refused'));
  expect([await sent(allowed), await sent(refused)]).toMatchObject([decided('approved'), decided('refused')]);

  await changeTo('meera', 'Anjali Varkala');
  await openInvoice('Fathima Purakkad');
  await page.getByText(`The discount was refused, so the balance rose by ${rupees(price / 5)}.`).waitFor();
  await page.keyboard.press('p');
  expect(await page.getByLabel('Amount to take').inputValue()).toBe(String(price / 100));
  await page.keyboard.press('Enter');
  await page.getByText(`Payment ${rupees(price)} · Cash`).waitFor();
});

it('offers no refund any more that the other counter has given', async () => {
  const { page } = work;
  const patientInvoiceId = await bill('Gouri Kainakary');
  await everythingSent(page);
  const desk = await openDesk(work);
  const meera = await desk.as(staff('meera'));
  // Neither counter knows of the other's payment yet.
  const paid = { patientInvoiceId, modeCode: 'upi', amountPaise: price };
  await desk.invoicing.takePatientPayment(meera, paid);
  await ask(page, 'takePatientPayment', patientInvoiceId, 'upi', price);
  await desk.share();
  await openInvoice('Gouri Kainakary');
  const refund = page.getByRole('button', { name: `Refund ${rupees(price)}` });
  await refund.waitFor();
  await desk.invoicing.givePatientRefund(meera, { ...paid, reason: 'Paid at both counters' });
  await desk.share();
  await refund.waitFor({ state: 'detached' });
  await page.getByText(`Refund ${rupees(price)} · UPI · Paid at both counters`).waitFor();
  await desk.close();
});

it('expects in the drawer the cash that was taken, less what was given back', async () => {
  expect(await ask(work.page, 'drawer')).toMatchObject({ expectedPaise: 3 * price - 5000 });
});
