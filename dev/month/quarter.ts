// Simulates a lab's work from February to April. Some records arrive, or are changed, only after their month was closed.
import { vi } from 'vitest';
import { demoId } from '../lab-server/src/demo/index.ts';
import { entryOf, type MonthLab, morningOf, rupees } from './lab.ts';
import { HOSPITAL, NURSING_HOME, OUTLAB, SUPPLIER } from './weeks.ts';

/**
 * Plays three months of work at two computers, moving the fake clock forward before each group of
 * events. Each month returns the ids of records that the next one cancels, corrects or refunds, so
 * the functions must run in order on the same lab. The order of syncing, closing and changing
 * records decides which month an amount counts in. The figures in `quarter.test.ts` depend on that
 * order as well as on the amounts.
 */
const ofClient = (clientId: string) => ({ patientInvoiceChannelId: demoId('channel', 'hospitals'), clientId });
const percentOff = (percent: number) =>
  ({ kind: 'percent', basisPoints: percent * 100, reasonCode: 'senior', note: null }) as const;

/** Sets the clock to four minutes before `instant`, because billing a patient takes four minutes in this simulation. */
const comesSoThatPlacedAt = (instant: string) => vi.setSystemTime(Date.parse(instant) - 4 * 60_000);

/**
 * Taken from what `february` returns, so an id that is removed there becomes a type error in
 * `march`.
 */
type OfFebruary = Awaited<ReturnType<typeof february>>;
type OfMarch = Awaited<ReturnType<typeof march>>;

/**
 * Sets up the tax, the costs of tests at an outside lab, and opening balances. Returns the id of an opening balance that later
 * turns out to be wrong.
 */
async function theBooksBegin({ office, sync }: MonthLab): Promise<string> {
  const { api } = office;
  // 500 basis points are 5%. This must come before the first bill, because the payments below
  // include the tax: VITD costs 1200 and is paid with 1260.
  await api.setTaxRate(500);
  for (const [test, cost] of [
    ['VITD', 700.25],
    ['B12', 950],
  ] as const) {
    // Until the outside lab sends an invoice, these rates supply the cost of its tests. February
    // closes with 700.25 + 950 = 1650.25.
    await api.addTestSourceRate({
      testId: demoId('test', test),
      vendorId: OUTLAB,
      costPaise: rupees(cost),
      fromDay: '2026-02-01',
      note: null,
    });
  }
  await api.setVendorOpeningBalance({ vendorId: SUPPLIER, asOf: '2026-01-31', amountPaise: rupees(100_000.5), note: null });
  await api.recordClientOpeningBalance(NURSING_HOME, { asOf: '2026-01-31', amountPaise: rupees(25_000.75), note: null });
  await api.recordClientOpeningBalance(HOSPITAL, { asOf: '2026-02-01', amountPaise: rupees(10_000), note: 'Old books' });
  // Finds the id by reading the day book of the one day on which the balance was entered.
  const opening = (await api.clientDayBook(HOSPITAL, '2026-02-01', '2026-02-01')).lines.find(({ kind }) => kind === 'opening');
  await sync();
  // The kind is tested again for TypeScript, since `find` with a destructured parameter does not
  // narrow the type of the line.
  return opening?.kind === 'opening' ? opening.id : '';
}

/** Simulates the lab's work in February. Returns the ids of records that are changed in later months. */
export async function february(lab: MonthLab) {
  const hospitalOpening = await theBooksBegin(lab);
  const { frontDesk, office, sync } = lab;
  const { api } = office;
  morningOf('2026-02-02');
  // 950 less 10% is 855, and with tax 897.75. After this 400 and the 100.25 on 10 February, 397.50
  // is still unpaid when the month ends.
  const partPaid = await frontDesk.bill(['CBC', 'LFT'], { cash: 400 }, { discount: percentOff(10) });
  await frontDesk.bill(['FBS'], { cash: 73.5 });
  await frontDesk.bill(['VITD'], { upi: 1260 });
  // Half of 600 plus tax is 315, so the invoice is fully paid for now. When the discount is
  // refused in March, another 315 becomes due.
  const refusedLater = await frontDesk.bill(['LFT'], { cash: 315 }, { discount: percentOff(50) });
  await frontDesk.bill(['CBC'], {}, ofClient(NURSING_HOME));
  const billedTwice = await frontDesk.bill(['RFT'], {}, ofClient(NURSING_HOME));
  await office.bill(['B12'], { card: 945 });
  await office.bill(['TFT'], {}, ofClient(HOSPITAL));
  // Changes only the simulated cash, not the program's records, so the count that follows finds
  // 8.50 too little.
  frontDesk.drawer.cashPaise -= rupees(8.5);
  await frontDesk.count('Coins are missing');
  await sync();

  morningOf('2026-02-03');
  const rent = await office.enter(entryOf('expense', 'rent', 'bank', 45_000));
  await office.enter(entryOf('expense', 'tea', 'cash', 45.5));
  await office.enter(entryOf('income', 'scrap', 'cash', 1234.56));
  morningOf('2026-02-10');
  await office.take(partPaid, 'upi', 100.25);
  morningOf('2026-02-17');
  const charge = { labBusinessDay: '2026-02-17', note: null, vendorId: SUPPLIER };
  await api.recordVendorInvoice({ ...charge, amountPaise: rupees(234_567.89), invoiceNumber: 'MR/2026/0117' });
  // More than the 334,568.39 owed at this point, which leaves the supplier overpaid by 15,431.61.
  await office.enter(entryOf('expense', 'vendors', 'bank', 350_000, { vendorId: SUPPLIER, payee: 'Malabar Reagents' }));
  morningOf('2026-02-20');
  const power = await office.enter(entryOf('expense', 'power', 'upi', 12_345.67));
  const neverTaken = await office.enter(entryOf('expense', 'repairs', 'cash', 250));
  // The expense was entered but the money never left the drawer, so the tally gets its 250 back.
  // The count finds the surplus before the entry is voided, and the 250 must still come back only
  // once.
  office.drawer.cashPaise += rupees(250);
  await office.count('A slip too many');
  await api.voidEntry({ target: 'voucher-entry', targetId: neverTaken, reason: 'Never taken' });
  morningOf('2026-02-25');
  const payment = { modeCode: 'bank', paidOn: '2026-02-25', note: null };
  await api.recordClientPayment(NURSING_HOME, { ...payment, amountPaise: rupees(5000) });
  // Sends everything so far, so that only the last night is missing from the server when February
  // is closed.
  await sync();
  await theLastNight(lab);
  return { partPaid, refusedLater, billedTwice, power, rent, hospitalOpening };
}

/**
 * Simulates the last night of February. The front desk bills patients shortly before and after midnight, without a connection to
 * the server.
 */
async function theLastNight({ frontDesk }: MonthLab): Promise<void> {
  // Must come before the bills, or they would reach the server before the close and would not be
  // late.
  frontDesk.loseConnection();
  comesSoThatPlacedAt('2026-02-28T23:58:00+05:30');
  const unpaidAtMidnight = await frontDesk.bill(['HB']);
  // The last millisecond that February's range includes. The bill after it falls exactly on
  // midnight and belongs to March.
  comesSoThatPlacedAt('2026-02-28T23:59:59.999+05:30');
  await frontDesk.bill(['VITD'], { cash: 1260 });
  comesSoThatPlacedAt('2026-03-01T00:00:00+05:30');
  await frontDesk.bill(['URE'], { upi: 136.5 });
  // Paid after midnight, so the 84 is unpaid in February's statement and is cash received in
  // March.
  await frontDesk.take(unpaidAtMidnight, 'cash', 84);
}

/** Simulates the lab's work in March. February's accounts are closed while the front desk still has unsent changes. */
export async function march({ frontDesk, office, sync }: MonthLab, known: OfFebruary) {
  const { api } = office;
  morningOf('2026-03-02');
  await office.login('anjali');
  // Syncs only the office. Calling `sync()` here would bring in the front desk's last night before
  // the close.
  await api.syncNow();
  await api.issueClientStatement(NURSING_HOME, '2026-02', null);
  await api.closeMonth('2026-02');
  const february = { periodFrom: '2026-02-01', periodTo: '2026-02-28' };
  const charge = { labBusinessDay: '2026-03-02', note: null };
  // Replaces the estimate of 1650.25 for the tests known so far. The difference of 49.75 counts in
  // March, since February is already closed.
  await api.recordVendorInvoice({ ...charge, ...february, vendorId: OUTLAB, amountPaise: rupees(1700), forTests: true });
  await api.syncNow();

  morningOf('2026-03-03');
  // The front desk's last night arrives now: late sales of 84 and 1260, and 700.25 for the VITD
  // test.
  await sync();

  morningOf('2026-03-05');
  await api.decideDiscount(known.refusedLater, 'refused');
  // Issued again before the RFT is cancelled below, so both February statements close at
  // 20,651.75.
  await api.issueClientStatement(NURSING_HOME, '2026-02', 'The first one was lost');
  await api.cancelPatientInvoice(known.partPaid, 'Sample lost');
  // Returns only the 400 paid in cash. The 100.25 paid by UPI is given back in April, so one
  // cancellation has refunds in two months.
  await office.giveBack(known.partPaid, 'cash', 400, 'Cancelled');
  // Cancelling is an event of the day it happens, so the 399 lowers March's result and is not a
  // late entry of February.
  await api.cancelPatientInvoice(known.billedTwice, 'Billed twice');
  await api.voidEntry({ target: 'voucher-entry', targetId: known.power, reason: 'Paid by the landlord' });
  const right = entryOf('expense', 'rent', 'bank', 54_000, { labBusinessDay: '2026-02-03' });
  // The replacement keeps the business day of 3 February, so the extra 9000 is a late change to
  // the closed month.
  await api.correctEntry(known.rent, 'Figures turned round', right);
  await office.enter(entryOf('expense', 'travel', 'upi', 999.99, { labBusinessDay: '2026-02-20' }));
  await api.voidClientOpeningBalance(known.hospitalOpening, 'Paid before');
  const payment = { modeCode: 'bank', paidOn: '2026-03-05', note: null };
  await api.recordClientPayment(NURSING_HOME, { ...payment, amountPaise: rupees(50_000) });
  await sync();
  // Comes after the sync, which brings the office's decision to the front desk. The second 315
  // completes the full price of 630.
  await frontDesk.take(known.refusedLater, 'card', 315);

  morningOf('2026-03-10');
  const overcharged = await frontDesk.bill(['CBC'], { cash: 367.5 });
  // The price with tax is 1575, so 75 stays unpaid at the end of March.
  const biopsy = await frontDesk.bill(['HPE'], { upi: 1000, cash: 500 });
  await office.bill(['CBC'], {}, ofClient(NURSING_HOME));
  const supplies = { labBusinessDay: '2026-03-10', note: null, vendorId: SUPPLIER, amountPaise: rupees(10_000.1) };
  const { id: supplierInvoice } = await api.recordVendorInvoice(supplies);
  vi.setSystemTime('2026-03-31T21:00:00+05:30');
  // Puts back the 8.50 that was missing in February, again only in the simulated drawer.
  frontDesk.drawer.cashPaise += rupees(8.5);
  await frontDesk.count('The coins were under the tray');
  // The same test is sold on both sides of midnight, for cash and then by card, so a sale in the
  // wrong month would show in the counts and in the payment totals.
  comesSoThatPlacedAt('2026-03-31T23:59:59.999+05:30');
  await frontDesk.bill(['FBS'], { cash: 73.5 });
  comesSoThatPlacedAt('2026-04-01T00:00:00+05:30');
  await frontDesk.bill(['FBS'], { card: 73.5 });
  await sync();
  return { partPaid: known.partPaid, overcharged, biopsy, supplierInvoice };
}

/** Simulates the lab's work in April. March is closed first, and then many of its records are changed. */
export async function april({ frontDesk, office, sync }: MonthLab, known: OfMarch): Promise<void> {
  const { api } = office;
  morningOf('2026-04-02');
  await api.issueClientStatement(NURSING_HOME, '2026-03', null);
  // From here on, a change to a record of March no longer alters March's result of -5637.67.
  await api.closeMonth('2026-03');
  morningOf('2026-04-03');
  // Lowers the price of a March sale, but counts in April: 703.50 - 1575 - 40.50 + 0.05 +
  // 10,000.10 = 9088.15.
  await office.giveBack(known.overcharged, 'cash', 40.5, 'Promised a lower price');
  await office.giveBack(known.partPaid, 'upi', 100.25, 'Cancelled');
  await api.cancelPatientInvoice(known.biopsy, 'Taken to another lab');
  await office.giveBack(known.biopsy, 'upi', 1000, 'Cancelled');
  // Voids an invoice dated in the closed month, so the 10,000.10 appears as late in March and
  // raises April's result.
  await api.voidEntry({ target: 'vendor-entry', targetId: known.supplierInvoice, reason: 'The goods went back' });
  // Pays the invoice recorded in March and brings the debt to zero. It is not a cost again,
  // because the invoice already was.
  await office.enter(entryOf('expense', 'vendors', 'cheque', 1700, { vendorId: OUTLAB, payee: 'Sahyadri Reference Laboratory' }));
  await office.enter(entryOf('income', 'interest', 'bank', 0.05));
  const payment = { modeCode: 'bank', paidOn: '2026-04-03', note: null };
  await api.recordClientPayment(HOSPITAL, { ...payment, amountPaise: rupees(300) });
  // A payment of one paisa leaves 629.99 of 630 unpaid, which would expose any rounding to whole
  // rupees.
  await frontDesk.bill(['LFT'], { cash: 0.01 });
  // Moves cash out of the drawer without being an expense, so April's net cash stays at 0.01 -
  // 40.50 = -40.49.
  await office.takeOut(700);
  await office.count();
  await sync();
}
