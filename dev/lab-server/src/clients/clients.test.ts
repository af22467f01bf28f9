/*
 * Takes one lab's client accounts through invoices, old debts, payments, statements and special
 * rates, and ends with requests that must be refused. The tests share one lab, opened once, and
 * depend on running in order. The first test leaves a recorded payment, a voided opening balance
 * and an issued October statement, and several refusal cases rely on them. The tests set the date
 * themselves, because the month decides how amounts are grouped.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Administrator } from '../../test/administrator.ts';
import { type DemoCounter, openCounter } from '../../test/counter.ts';
import { demoId } from '../demo/index.ts';

const HOSPITALS = demoId('channel', 'hospitals');
/** This client pays ₹240 for a blood count, and 80 per cent of the list price for everything else. */
const clientId = demoId('client', 'Vembanad Nursing Home');
const CLINIC = demoId('client', 'Kayal Mother and Child Clinic');
const forClient = { clientId, patientInvoiceChannelId: HOSPITALS };

let lab: DemoCounter;
let anjali: Administrator;
beforeAll(async () => {
  lab = await openCounter('2026-10-20T10:00:00+05:30');
  anjali = lab.anjali;
});
afterAll(() => lab.close());

/**
 * Each call makes a new id, so two calls give two different payments. To send the same payment
 * again, a test must reuse one object.
 */
const payment = (amountPaise: number, paidOn: string) => ({
  id: randomUUID(),
  amountPaise,
  modeCode: 'bank',
  paidOn,
  note: null,
});
const opening = (amountPaise: number, asOf: string) => ({ id: randomUUID(), amountPaise, asOf, note: 'Old books' });

/**
 * These are constants because later requests repeat their ids. The payment is sent again
 * unchanged, and both are sent with a changed field to cause a conflict.
 */
const PAID = payment(120_000, '2026-10-20');
const MISTAKEN = opening(50_000, '2026-10-01');

test('a client owes its earlier debt and its invoices, less its payments, month by month', async () => {
  const patientId = await lab.register('Haritha');
  await lab.place(patientId, ['CBC'], [], forClient);
  // The blood count costs 24_000 again, so RFT accounts for the other 38_000 of this 62_000
  // invoice. The returned value is used below as the id of the invoice to cancel.
  const creatinine = await lab.place(patientId, ['RFT', 'CBC'], [], forClient);
  await lab.sync();
  await anjali.recordClientOpeningBalance(clientId, opening(100_000, '2026-08-31'));
  await anjali.recordClientOpeningBalance(clientId, MISTAKEN);
  // 100_000 of old debt plus invoices of 24_000 and 62_000 make 186_000. The voided 50_000 no
  // longer counts.
  expect(await anjali.voidClientOpeningBalance(MISTAKEN.id, 'Typed twice')).toMatchObject({ owedPaise: 186_000 });
  const balance = { clientId, billedThisMonthPaise: 86_000, paidThisMonthPaise: 120_000, owedPaise: 66_000 };
  expect(await anjali.recordClientPayment(clientId, PAID)).toMatchObject(balance);
  // A payment that is sent again, because its response was lost, is recorded only once.
  expect(await anjali.recordClientPayment(clientId, PAID)).toMatchObject(balance);

  // The reason may be null here, because October has no statement yet.
  const october = await anjali.issueClientStatement(clientId, { month: '2026-10', reason: null });
  expect(october).toMatchObject({
    openingPaise: 100_000,
    changesToEarlierPaise: 0,
    billedPaise: 86_000,
    paidPaise: 120_000,
    closingPaise: 66_000,
    issuedBy: 'Anjali Varkala',
  });
  // All three lines have the same day, so this also checks that invoices stay in front of payments
  // when days are equal.
  expect(october.lines.map(({ kind, amountPaise }) => [kind, amountPaise])).toEqual([
    ['patient-invoice', 24_000],
    ['patient-invoice', 62_000],
    ['payment', 120_000],
  ]);

  // Moving to November makes the cancellation fall in a later month than its invoice.
  lab.at('2026-11-03T10:00:00+05:30');
  const reason = 'Billed to the wrong hospital';
  await lab.core.invoicing.cancel(await lab.as('anjali'), { patientInvoiceId: creatinine, reason });
  await lab.place(patientId, ['CBC'], [], forClient);
  await lab.sync();
  // A cancelled invoice disappears from the ledger at once. The issued statement stays unchanged, and the next one contains the
  // correction.
  const ledger = await anjali.clientDayBook(clientId, '2026-11-01', '2026-11-03');
  // 66_000 less the cancelled 62_000 leaves 4000 to bring forward, and the new blood count adds
  // 24_000.
  expect(ledger).toMatchObject({ broughtForwardPaise: 4000, owedPaise: 28_000 });
  expect(await anjali.clientStatement(october.id)).toEqual(october);
  const november = await anjali.issueClientStatement(clientId, { month: '2026-11', reason: null });
  // This statement opens with the 66_000 that October's statement closed with, although the ledger
  // now gives 4000 for that point. The difference appears as the change of -62_000.
  expect(november).toMatchObject({
    openingPaise: 66_000,
    changesToEarlierPaise: -62_000,
    billedPaise: 24_000,
    closingPaise: 28_000,
  });
  // October is calculated again from the current books: 100_000 + 86_000 - 62_000 - 120_000 =
  // 4000. The cancellation counts in the month of its invoice, not in November.
  const again = await anjali.issueClientStatement(clientId, { month: '2026-10', reason: 'After the cancellation' });
  expect(again).toMatchObject({ cancelledPaise: 62_000, closingPaise: 4000 });
  expect((await anjali.clientStatements(clientId)).map(({ number }) => number)).toEqual(['S-0001', 'S-0002', 'S-0003']);

  const outstanding = await anjali.clientsOutstanding();
  // The payment of 120_000 first settles the 100_000 from August. The remaining 20_000 goes
  // towards the 24_000 still billed for October, which leaves 4000.
  expect(outstanding).toEqual([
    {
      clientId,
      name: 'Vembanad Nursing Home',
      // The payment covers all of the old debt, and most of October's.
      buckets: { current: 24_000, '1-month': 4000, '2-months': 0, '3-plus': 0 },
      inHandPaise: 0,
      oldestUnpaidMonth: '2026-10',
      lastClientPaymentOn: '2026-10-20',
    },
  ]);
  // Only the billed and paid amounts follow the requested month. The debt is the current 28_000,
  // which includes November's invoice, not October's 4000.
  expect(await anjali.listClientBalances('2026-10')).toContainEqual({
    ...balance,
    name: 'Vembanad Nursing Home',
    billedThisMonthPaise: 24_000,
    owedPaise: 28_000,
  });
});

test('a client is added with a special rate, and contact details that were not sent stay unchanged', async () => {
  const id = randomUUID();
  const client = { patientInvoiceChannelId: HOSPITALS, name: 'Lake View', clientPays: true, percentOffBp: null, hidden: false };
  await anjali.saveClient(id, { ...client, phone: '0477 555 0199', email: 'desk@lake.example' });
  const itemId = demoId('test', 'CBC');
  await anjali.saveRate(id, 'test', itemId, { kind: 'price', pricePaise: 30_000 });
  // The second save replaces the fixed price, so a single rate is expected below. 500 basis points
  // are 5 per cent.
  await anjali.saveRate(id, 'test', itemId, { kind: 'percent-off', basisPoints: 500 });
  // The phone is left out and must survive, while the email is sent as null and must be cleared.
  const { clients, rates } = await anjali.saveClient(id, { ...client, hidden: true, email: null });
  expect(clients.at(-1)).toMatchObject({ id, hidden: true, phone: '0477 555 0199', email: null });
  expect(rates.filter(rate => rate.clientId === id)).toEqual([
    {
      clientId: id,
      itemKind: 'test',
      itemId,
      rate: { kind: 'percent-off', basisPoints: 500 },
      item: { shortCode: 'CBC', name: 'Complete blood count', listPricePaise: 35_000 },
    },
  ]);
  expect((await anjali.removeRate(id, 'test', itemId)).rates.filter(rate => rate.clientId === id)).toEqual([]);
  expect(await anjali.getClientsSetup()).not.toHaveProperty('vendors');
});

// The requests are wrapped in functions because the table is built before `beforeAll` assigns the
// lab and the administrator.
test.each<[string, () => Promise<unknown>]>([
  ['FORBIDDEN', async () => (await lab.desk.as('meera')).getClientsSetup()],
  ['FORBIDDEN', async () => (await lab.desk.as('suresh')).recordClientOpeningBalance(CLINIC, opening(1, '2026-10-01'))],
  ['NOT_FOUND', () => anjali.recordClientPayment(randomUUID(), payment(1, '2026-10-01'))],
  ['NOT_FOUND', () => anjali.clientStatement(randomUUID())],
  ['PAYMENT_MODE_NOT_FOUND', () => anjali.recordClientPayment(CLINIC, { ...payment(1, '2026-10-01'), modeCode: 'gold' })],
  ['PATIENT_PAYMENT_ID_TAKEN', () => anjali.recordClientPayment(clientId, { ...PAID, amountPaise: 1 })],
  ['PATIENT_PAYMENT_ID_TAKEN', () => anjali.recordClientPayment(CLINIC, PAID)],
  ['OPENING_ID_TAKEN', () => anjali.recordClientOpeningBalance(clientId, { ...MISTAKEN, note: null })],
  ['ALREADY_VOIDED', () => anjali.voidClientOpeningBalance(MISTAKEN.id, 'Twice')],
  ['REASON_REQUIRED', () => anjali.issueClientStatement(clientId, { month: '2026-10', reason: ' ' })],
  ['NOT_FOUND', () => anjali.saveRate(randomUUID(), 'test', demoId('test', 'CBC'), { kind: 'price', pricePaise: 1 })],
])('%s', async (code, request) => {
  const { log, setup } = lab.server.lab;
  // A refused request must leave no trace, so the log position and the setup are compared before
  // and after.
  const before = [log.lastPosition, setup.clientStatements, setup.invoicing];
  await expect(request()).rejects.toMatchObject({ code });
  expect([log.lastPosition, setup.clientStatements, setup.invoicing]).toEqual(before);
});
