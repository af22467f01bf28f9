// What happens at the lab in October, week by week. Automated tests use this to simulate a month of work.
import { expect } from 'vitest';
import { demoId } from '../lab-server/src/demo/index.ts';
import { approve, measure, revise, stageOf } from './bench.ts';
import { type Counter, entryOf, type MonthLab, morningOf, rupees } from './lab.ts';

export const NURSING_HOME = demoId('client', 'Vembanad Nursing Home');
export const HOSPITAL = demoId('client', 'Pampa Valley Hospital');
const CLINIC = demoId('client', 'Kayal Mother and Child Clinic');
export const OUTLAB = demoId('vendor', 'Sahyadri Reference Laboratory');
export const SUPPLIER = demoId('vendor', 'Malabar Reagents');

const hospitals = demoId('channel', 'hospitals');
const percentOff = (percent: number) =>
  ({ kind: 'percent', basisPoints: percent * 100, reasonCode: 'senior', note: null }) as const;

/** Simulates a day with ten patients. Returns the id of an invoice on which ₹280 is still owed. */
async function ordinaryDay(counter: Counter): Promise<string> {
  await counter.bill(['HB'], { cash: 80 });
  await counter.bill(['CBC'], { upi: 350 });
  await counter.bill(['LFT', 'FBS'], { card: 670 });
  await counter.bill(['FULL'], { cash: 1000, upi: 1499 });
  await counter.bill(['VITD'], { cash: 1080 }, { discount: percentOff(10) });
  await counter.bill(['HBA1C'], { cash: 520 }, { patientInvoiceChannelId: demoId('channel', 'home') });
  await counter.bill(['CBC'], {}, { patientInvoiceChannelId: hospitals, clientId: NURSING_HOME });
  await counter.bill(['TFT'], {}, { patientInvoiceChannelId: hospitals, clientId: HOSPITAL });
  const paysOnLeaving = await counter.bill(['URE']);
  const owing = await counter.bill(['TFT'], { cash: 200 });
  await counter.take(paysOnLeaving, 'upi', 130);
  return owing;
}

/**
 * Enters the opening balances. Then both computers bill patients for a day, and the test checks that each drawer contains the
 * expected cash.
 */
export async function theLabOpens({ frontDesk, office, counters, sync }: MonthLab) {
  const { api } = office;
  const asOf = '2026-10-01';
  await api.addTestSourceRate({
    testId: demoId('test', 'VITD'),
    vendorId: OUTLAB,
    costPaise: rupees(700),
    fromDay: asOf,
    note: null,
  });
  await api.setVendorOpeningBalance({ vendorId: SUPPLIER, asOf, amountPaise: rupees(5000), note: null });
  await api.recordClientOpeningBalance(NURSING_HOME, { amountPaise: rupees(1200), asOf, note: null });
  await sync();

  for (const counter of counters) await ordinaryDay(counter);
  await office.enter(entryOf('expense', 'tea', 'cash', 45.5));
  await office.enter(entryOf('expense', 'rent', 'bank', 18_000));
  expect([await frontDesk.count(), await office.count()]).toEqual([0, 0]);
  await sync();
}

/** Releases one result after a user has approved it, and another one automatically. The second result is corrected afterwards. */
export async function resultsGoOut({ frontDesk, office, sync }: MonthLab) {
  morningOf('2026-10-08');
  await office.api.setApprovalMode('manual');
  await sync();
  const [first, second] = [await frontDesk.bill(['HB'], { cash: 80 }), await frontDesk.bill(['UREA'], { upi: 120 })];
  await sync();
  const approved = await measure(office, first, '12.4');
  expect(await stageOf(office, approved)).toBe('submitted');
  await approve(office, approved);

  await office.api.setApprovalMode('automatic');
  await sync();
  const released = await measure(office, second, '31');
  await revise(office, released, 'UREA', '13');
  expect([await stageOf(office, approved), await stageOf(office, released)]).toEqual(['released', 'released']);
  await ordinaryDay(office);
  await sync();
}

/**
 * Simulates a week in which things go wrong: cancellations with refunds, an overcharge, discounts that need a decision, missing
 * cash, and a wrong entry.
 */
export async function thingsGoWrong({ frontDesk, office, sync }: MonthLab) {
  morningOf('2026-10-15');
  const owing = await ordinaryDay(frontDesk);
  const leaves = await frontDesk.bill(['LIPID'], { cash: 500 });
  const overcharged = await frontDesk.bill(['CBC', 'ESR'], { cash: 440 });
  const allowed = await frontDesk.bill(['LFT'], { cash: 300 }, { discount: percentOff(50) });
  const refused = await frontDesk.bill(['RFT'], { cash: 275 }, { discount: percentOff(50) });
  const neverCame = await frontDesk.bill(['RFT'], {}, { patientInvoiceChannelId: hospitals, clientId: NURSING_HOME });
  await frontDesk.api.cancelPatientInvoice(neverCame, 'The patient never came');
  await frontDesk.api.cancelPatientInvoice(leaves, 'The patient could not stay');
  await frontDesk.giveBack(leaves, 'cash', 500, 'Cancelled');
  await sync();

  morningOf('2026-10-16');
  await office.api.decideDiscount(allowed, 'approved');
  await office.api.decideDiscount(refused, 'refused');
  await sync();
  // The office refunds and receives money for invoices that were created at the front desk.
  await office.giveBack(overcharged, 'cash', 40.5, 'Promised a lower price');
  await office.take(refused, 'card', 275);
  await office.take(owing, 'cash', 280);
  const wrong = await office.enter(entryOf('expense', 'travel', 'upi', 900));
  await office.api.voidEntry({ target: 'voucher-entry', targetId: wrong, reason: 'Entered twice' });
  await office.enterWronglyAndCorrect(entryOf('expense', 'repairs', 'cash', 250), entryOf('expense', 'repairs', 'cash', 205));
  frontDesk.drawer.cashPaise -= rupees(10);
  expect(await frontDesk.count('A note is missing')).toBe(-rupees(10));
  await sync();
}

/**
 * Simulates a day at the lab. A new tax applies, vendors send invoices and are paid, clients pay, and cash is taken out of the
 * drawer.
 */
export async function billsArePaid({ frontDesk, office, sync }: MonthLab) {
  morningOf('2026-10-28');
  await office.api.setTaxRate(500);
  await sync();
  await frontDesk.bill(['CRP', 'FBS'], { cash: 441 });
  await frontDesk.bill(['AEC'], { upi: 113.4 }, { discount: percentOff(10) });
  // After the discount, the price is ₹1,349.10. The tax on it is ₹67.455, which must be rounded.
  const discount = { kind: 'amount', amountPaise: rupees(149.9), reasonCode: 'doctor', note: null } as const;
  const sentByClinic = { patientInvoiceChannelId: hospitals, clientId: CLINIC, discount };
  const halfPaid = await frontDesk.bill(['ANC'], { upi: 1000 }, sentByClinic);
  await sync();
  await office.take(halfPaid, 'cash', 416.56);

  const { api } = office;
  const labBusinessDay = '2026-10-28';
  const charge = { labBusinessDay, note: null };
  await api.recordVendorInvoice({ ...charge, vendorId: SUPPLIER, amountPaise: rupees(7350.25), invoiceNumber: 'MR-17' });
  const period = { periodFrom: '2026-10-01', periodTo: '2026-10-15' };
  await api.recordVendorInvoice({ ...charge, ...period, vendorId: OUTLAB, amountPaise: rupees(2900), forTests: true });
  await office.enter(entryOf('expense', 'vendors', 'bank', 10_000, { vendorId: SUPPLIER }));
  await office.enter(entryOf('income', 'scrap', 'cash', 320));
  const payment = { modeCode: 'bank', paidOn: labBusinessDay, note: null };
  await api.recordClientPayment(NURSING_HOME, { ...payment, amountPaise: rupees(1500) });
  await api.recordClientPayment(HOSPITAL, { ...payment, amountPaise: rupees(2000) });
  await office.takeOut(2000);
  expect(await office.count()).toBe(0);
  await sync();
}

/**
 * Simulates a front desk that loses its connection and goes on working. The server receives this work only after the accounts of
 * October were closed.
 */
export async function theConnectionFails({ frontDesk, sync }: MonthLab) {
  morningOf('2026-10-31');
  const forNursingHome = { patientInvoiceChannelId: hospitals, clientId: NURSING_HOME };
  const neverCame = await frontDesk.bill(['CBC'], {}, forNursingHome);
  await sync();
  frontDesk.loseConnection();
  await frontDesk.api.cancelPatientInvoice(neverCame, 'The patient never came');
  await frontDesk.bill(['HB'], { cash: 84 });
}

/**
 * Simulates the end of October: the lab issues the nursing home's statement and closes the month. Then more records of October
 * arrive.
 */
export async function theMonthCloses({ frontDesk, office, sync }: MonthLab) {
  morningOf('2026-11-02');
  await office.api.syncNow();
  await office.api.issueClientStatement(NURSING_HOME, '2026-10', null);
  const october = (await office.api.moneyMonths()).find(({ month }) => month === '2026-10');
  expect(october?.warnings?.computersBehind.map(({ id }) => id)).toEqual([frontDesk.labComputerId]);
  await office.api.closeMonth('2026-10');
  await office.enter(entryOf('expense', 'power', 'upi', 1234.56, { labBusinessDay: '2026-10-31' }));
  await sync();
}
