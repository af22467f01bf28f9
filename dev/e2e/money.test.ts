// Tests an invoice's money in the real window: what the database holds afterwards, and what the server receives.
import { beforeAll, expect, it } from 'vitest';
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { DEMO_PASSWORD, demoId } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask, everythingSent, logIn, logOut, lookUp, openAtWork, refreshList } from './at-work.ts';
import { openDesk, staff } from './desk.ts';

/**
 * All tests share this window and its drawer. The last one adds up the cash that the others took,
 * so a new cash payment or refund anywhere above it changes the expected sum.
 */
let work: AtWork;
/** The price of the test that every invoice in this file contains. */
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

/** Bills a new patient, with a discount in basis points, and opens the invoice from the patient's visits. */
async function bill(name: string, basisPoints = 0): Promise<string> {
  const { page } = work;
  const { kind, itemId } = await findTest();
  const { patientId } = await ask(page, 'registerPatient', aPatient({ name }));
  // The invoice is placed with no payment, so all of it is still due. A discount of 2000 basis
  // points is 20 percent, and 0 means that no discount is sent at all.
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
  // Home is opened first, since the last invoice may still be open on the other screen.
  await page.getByRole('button', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'Front desk' }).click();
  await page.getByRole('button', { name: 'Patients', exact: true }).click();
  // The search is by name and the click below accepts a single match, so each test bills a patient
  // with a name of its own.
  await page.getByLabel('Search patients').fill(name);
  await page.getByRole('region', { name: 'Patient', exact: true }).getByText(name).waitFor();
  await page.getByRole('button', { name: /^Open invoice/ }).click();
  await page.getByRole('region', { name: /^Money on invoice/ }).waitFor();
}

/**
 * Takes the login name of the next user, but the full name of the one who is logged in now.
 */
async function changeTo(username: string, before: string) {
  await logOut(work.page, before);
  await logIn(work.page, username);
}

/**
 * Writes paise as the window shows them, with Indian grouping: 5,000 becomes ₹50, and 12,345,600
 * becomes ₹1,23,456.
 */
const rupees = (paise: number) => `₹${(paise / 100).toLocaleString('en-IN')}`;

/** The payments, refunds and cancellation of an invoice, as this computer holds them. */
const held = async (patientInvoiceId: string) => (await ask(work.page, 'getPatientInvoice', patientInvoiceId)).records;

/** The server's log entries about an invoice's money, once this computer has sent everything. */
async function sent(patientInvoiceId: string) {
  // Waiting first means that an entry missing from the result was really not made, rather than not
  // sent yet. The filter leaves only entries about money, so the result can be compared one for
  // one with what held returns.
  await everythingSent(work.page);
  return work.server.lab.log.entries
    .map(({ type, payload }) => ({ type, ...(payload as { patientInvoiceId?: string }) }))
    .filter(entry => entry.patientInvoiceId === patientInvoiceId && /Payment|Refund|Cancelled|Decided/.test(entry.type));
}

it('takes a payment once, with two keys', async () => {
  const { page } = work;
  const id = await bill('Asha Pillai');
  await openInvoice('Asha Pillai');
  await page.keyboard.press('p');
  // Pressing a key that is already down counts as a repeat, so this is an Enter key held too long.
  // It must not take the payment again.
  for (let times = 0; times < 3; times++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await page.getByText(`Payment ${rupees(price)} · Cash`).waitFor();
  expect(await page.getByRole('button', { name: /^Take/ }).count()).toBe(0);
  const payment = { type: 'PatientPaymentTaken', amountPaise: price, modeCode: 'cash' };
  // Both lists must have exactly one entry, on this computer and on the server, so a second
  // payment would fail here.
  expect([await held(id), await sent(id)]).toMatchObject([[payment], [payment]]);
});

it('refunds a part, within the limit of the user', async () => {
  const { page } = work;
  const id = await bill('Bindu Thomas');
  await ask(page, 'takePatientPayment', id, 'cash', price);
  await openInvoice('Bindu Thomas');
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Refund' }).click();
  // ₹600 is above this user's limit of ₹500, so the window refers her to an admin. The ₹50 entered
  // next is within it, and is recorded as 5,000 paise.
  await page.keyboard.type('600');
  await page.getByText('An admin can refund this. Your limit is ₹500.').waitFor();
  await page.getByLabel('Amount to refund').fill('50');
  await page.getByLabel('Reason').fill('Charged for a home visit');
  await page.keyboard.press('Enter');
  await page.getByText('Refund ₹50 · Cash · Charged for a home visit').waitFor();
  const refund = { type: 'PatientRefundGiven', amountPaise: 5000, modeCode: 'cash', reason: 'Charged for a home visit' };
  // The first record is the payment taken at the start, so it is cut off before the comparison.
  expect((await held(id)).slice(1)).toMatchObject([refund]);
  expect((await sent(id)).slice(1)).toMatchObject([refund]);
});

it('cancels an invoice after a password check, and refunds its money', async () => {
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
  await page.getByText('That is not right.').waitFor();
  // After the wrong password there is still just the payment, so nothing was cancelled.
  expect(await held(id)).toHaveLength(1);
  // The password is typed without a click or clearing the field, so the field must be empty and
  // have the focus again after the refusal.
  await page.keyboard.type(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  // A cancelled invoice no longer counts as a visit, so only its money is shown.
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
  // The order counts as well: the payment, then the cancellation, then the refund, the same here
  // and on the server.
  expect([await held(id), await sent(id)]).toMatchObject([records, records]);
  // The cancellation leaves nothing to pay and the refund returns everything that was paid, so
  // both amounts are 0.
  expect(await ask(page, 'getPatientInvoice', id)).toMatchObject({ state: { balanceDuePaise: 0, refundDuePaise: 0 } });
});

it('approves one discount and refuses another, and the front desk then asks for the right amount', async () => {
  const { page } = work;
  const refused = await bill('Fathima Purakkad', 2000);
  const allowed = await bill('Dinu Chennithala', 2000);
  // This is called for its wait, not its result: both invoices are sent before the user changes.
  await sent(allowed);
  await changeTo('anjali', 'Meera Chirakkal');
  await page.getByRole('button', { name: /^Discount requests: 2/ }).click();
  await page.getByRole('button', { name: /Dinu Chennithala$/ }).click();
  // The list is refreshed while one request is open, and the key A below must still act on that
  // request.
  await refreshList(page);
  await lookUp(page);
  await page.keyboard.press('a');
  await page.getByRole('button', { name: /Dinu Chennithala$/ }).waitFor({ state: 'detached' });
  await lookUp(page);
  // After the approval the remaining request is the one that the key acts on, though nobody has
  // clicked it. The dialog's title confirms which patient it is.
  await page.keyboard.press('r');
  await page.getByRole('dialog', { name: 'Refuse the discount for Fathima Purakkad?' }).waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Refuse' }).click();
  await page.getByText('No discounts are waiting.').waitFor();

  const decided = (decision: string) => [{ type: 'PatientInvoiceDiscountDecided', decision }];
  // The row disappears from the list and the decision is recorded in steps of their own, so the
  // records are polled.
  await expect.poll(() => held(allowed)).toMatchObject(decided('approved'));
  await expect.poll(() => held(refused)).toMatchObject(decided('refused'));
  expect([await sent(allowed), await sent(refused)]).toMatchObject([decided('approved'), decided('refused')]);

  await changeTo('meera', 'Anjali Varkala');
  await openInvoice('Fathima Purakkad');
  // The discount was 20 percent, so its refusal adds a fifth of the price to the balance. The
  // amount offered below is then the full price, in plain rupees without a sign.
  await page.getByText(`The discount was refused, so the balance rose by ${rupees(price / 5)}.`).waitFor();
  await page.keyboard.press('p');
  expect(await page.getByLabel('Amount to take').inputValue()).toBe(String(price / 100));
  await page.keyboard.press('Enter');
  await page.getByText(`Payment ${rupees(price)} · Cash`).waitFor();
});

it('no longer offers a refund that another counter has already given', async () => {
  const { page } = work;
  const patientInvoiceId = await bill('Gouri Kainakary');
  // The invoice must be on the server before the second counter can take a payment for it.
  await everythingSent(page);
  const desk = await openDesk(work);
  const meera = await desk.as(staff('meera'));
  // Neither counter knows yet that the other one took a payment.
  const paid = { patientInvoiceId, modeCode: 'upi', amountPaise: price };
  await desk.invoicing.takePatientPayment(meera, paid);
  await ask(page, 'takePatientPayment', patientInvoiceId, 'upi', price);
  // Each counter took the full price, so once they have shared this, one whole price is due back.
  await desk.share();
  await openInvoice('Gouri Kainakary');
  const refund = page.getByRole('button', { name: `Refund ${rupees(price)}` });
  await refund.waitFor();
  await desk.invoicing.givePatientRefund(meera, { ...paid, reason: 'Paid at both counters' });
  await desk.share();
  // Nobody touches the window here. The button has to go by itself once the other counter's refund
  // arrives, or the money could be given back twice.
  await refund.waitFor({ state: 'detached' });
  await page.getByText(`Refund ${rupees(price)} · UPI · Paid at both counters`).waitFor();
  await desk.close();
});

it('expects the cash taken, less refunds, to be in the drawer', async () => {
  // Cash came in three times at the full price, from Asha Pillai, Bindu Thomas and Fathima
  // Purakkad, and ₹50 went back to the second. The payments by UPI and their refunds never touch
  // the drawer.
  expect(await ask(work.page, 'drawer')).toMatchObject({ expectedPaise: 3 * price - 5000 });
});
