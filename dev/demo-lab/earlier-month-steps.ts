// Fills the demo lab's last two months with records, so that the office's screens show sales, purchases, debts and payments. The
// accounts of the first month are closed. The user can still close the second month.
import { randomUUID } from 'node:crypto';
import type { EntryInput } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { demoId } from '../lab-server/src/demo/index.ts';
import type { Administrator } from '../lab-server/test/administrator.ts';
import type { FrontDesk } from './front-desk.ts';
import { countDrawer, morningOf, TIME_ZONE } from './past-days.ts';
import { MINUTE, type Step, step } from './past-time.ts';
import { client, doctor, off, type Visit } from './people.ts';

/** A day of last month (1) or of the month before (2). */
type When = readonly [monthsBack: 2 | 1, dayOfMonth: number];

/**
 * A table of patient visits and a table of office jobs become one list of timed steps, with all
 * days counted back from the month of `now`. Building the list records nothing: the work of a step
 * runs only when the step is taken. The list holds the visits first and the office's jobs after
 * them, so it isn't in order of time. Some jobs build on earlier ones, such as closing a month
 * after its visits, so the times in the tables matter.
 */
const PAMPA = 'Pampa Valley Hospital';
const VEMBANAD = 'Vembanad Nursing Home';

/**
 * `minute` counts from the morning of the given day. With the usual 45 minutes at the bench, a
 * report is handed over 122 minutes after billing, so the visit at minute 41 ends at minute 163.
 * That is long before the drawer is counted, 11 hours after the morning. Gopan Thakazhy comes in
 * both months and is registered only once.
 */
const VISITS: [When, Visit][] = [
  [[2, 6], { minute: 10, name: 'Ammini Kuttanad', items: ['TFT'], fate: 'handed over', ...off(500, 'senior') }],
  [[2, 6], { minute: 25, name: 'Elsy Mankombu', items: ['VITD', 'B12'], fate: 'handed over' }],
  [[2, 6], { minute: 41, name: 'Gopan Thakazhy', items: ['RFT'], fate: 'handed over', ...client(PAMPA) }],
  [[2, 19], { minute: 15, name: 'Noushad Thottappally', items: ['DENGUE'], fate: 'handed over' }],
  [[2, 19], { minute: 33, name: 'Madhavi Karumadi', items: ['LFT'], fate: 'handed over', ...client(VEMBANAD) }],
  [[1, 8], { minute: 12, name: 'Celin Punnapra', items: ['PRL'], fate: 'handed over', ...doctor('Dr Hana Edakkad') }],
  [[1, 8], { minute: 28, name: 'Gopan Thakazhy', items: ['RFT'], fate: 'handed over', ...client(PAMPA) }],
  [[1, 8], { minute: 45, name: 'Ittoop Champakulam', items: ['HBA1C'], fate: 'handed over', ...off(2000, 'doctor') }],
  [[1, 21], { minute: 9, name: 'Baiju Kainakary', items: ['VITD'], fate: 'handed over', ...off(3000, 'staff') }],
  [[1, 21], { minute: 36, name: 'Haritha Nedumudi', items: ['FERR'], fate: 'handed over', ...client(VEMBANAD) }],
];

/**
 * `under` is the short name of a category. `enter` takes it out of the entry and turns it into the
 * category's id.
 */
type Spent = Partial<EntryInput> & Pick<EntryInput, 'payee' | 'amountPaise'> & { under: string };

export function earlierMonthSteps(desk: FrontDesk, anjali: Administrator, now: Date): Step[] {
  // The month is read from the lab's calendar, not from UTC, since the two can differ for some
  // hours around the turn of a month. It counts from 1.
  const [year = 0, month = 0] = calendarDate(now, TIME_ZONE).split('-').map(Number);
  // `Date.UTC` counts months from 0, hence the `- 1`, and it carries months below 0 into the year
  // before. In January, two months back gives 1 - 1 - 2 = -2, which is November of last year. The
  // tables use no day after the 26th, so each day exists in every month.
  const dayOf = ([monthsBack, dayOfMonth]: readonly [number, number]) =>
    new Date(Date.UTC(year, month - 1 - monthsBack, dayOfMonth)).toISOString().slice(0, 10);
  /** Each pair is `[monthsBack, dayOfMonth]`. Day 0 is the day before the month begins. */
  const [booksBegin, lastOfClosed] = [dayOf([2, 0]), dayOf([1, 0])];
  // The month as year and month, without the day. The client statement, the closing of the month
  // and the period of a vendor's invoice use it.
  const closed = lastOfClosed.slice(0, 7);

  // The defaults come before `...entry`, so an entry can replace them: the scrap sale is paid in
  // cash through the drawer, and the late receipt sets its own business day. The category's id is
  // made from the kind and the name together, so `scrap` is found only with the kind `income`.
  const enter = async (when: When, { under, kind = 'expense', ...entry }: Spent) =>
    desk.finance.recordEntry(await desk.as('suresh'), {
      labBusinessDay: dayOf(when),
      modeCode: 'bank',
      drawer: false,
      note: null,
      vendorId: null,
      ...entry,
      kind,
      categoryId: demoId(kind, under),
    });
  // Spread into an entry, this replaces the default `vendorId: null`. Payees such as the
  // electricity board are given by name only.
  const vendor = (name: string) => ({ payee: name, vendorId: demoId('vendor', name) });
  const charge = async (when: When, name: string, amountPaise: number, fields: object) =>
    desk.finance.recordVendorInvoice(await desk.as('suresh'), {
      vendorId: demoId('vendor', name),
      labBusinessDay: dayOf(when),
      amountPaise,
      note: null,
      ...fields,
    });
  // The debt is dated to the day before the older month begins, so it comes before all records
  // made here. Amounts are in paise: 840_000 is 8,400 rupees. Vembanad later pays exactly this
  // sum, while Pampa's 560_000 gets no payment here.
  const opening = (amountPaise: number) => ({ id: randomUUID(), amountPaise, asOf: booksBegin, note: 'From the old books' });
  const paid = (when: When, amountPaise: number) => ({
    id: randomUUID(),
    amountPaise,
    modeCode: 'bank',
    paidOn: dayOf(when),
    note: null,
  });
  // Each call reads the list again and takes its first request. Approving one and then refusing
  // another therefore counts on a decided request leaving the list. If there is no request,
  // nothing happens.
  const decide = async (decision: 'approved' | 'refused') => {
    const [asked] = await anjali.listDiscountRequests();
    if (asked) await anjali.decideDiscount(asked.patientInvoiceId, decision);
  };
  // The sync runs an hour before the statement of the closed month is issued, and again on the
  // evening before the discounts are decided.
  const { sync } = desk;

  /**
   * The made-up work of the lab's office. Each entry contains the day (months back, day of the month), the time in hours after
   * the lab opens, and the work itself.
   */
  const office: [When, hour: number, (when: When) => Promise<unknown>][] = [
    [[2, 3], 1, () => setNoTarget(anjali, 'BGRH')],
    [[2, 4], 1, () => anjali.recordClientOpeningBalance(demoId('client', VEMBANAD), opening(840_000))],
    [[2, 4], 1, () => anjali.recordClientOpeningBalance(demoId('client', PAMPA), opening(560_000))],
    [[2, 5], 1, async () => oweFromBefore(desk, booksBegin)],
    [[2, 6], 11, () => countDrawer(desk, -5000, 'A torn note was given back')],
    [[2, 7], 2, when => charge(when, 'Malabar Reagents', 180_000, { invoiceNumber: 'MR/2201', note: 'Chemistry kits' })],
    [
      [2, 19],
      9,
      when =>
        enter(when, {
          kind: 'income',
          under: 'scrap',
          payee: 'Paper dealer',
          amountPaise: 65_000,
          modeCode: 'cash',
          drawer: true,
        }),
    ],
    [[2, 19], 10, async () => desk.finance.removeCash(await desk.as('suresh'), { amountPaise: 300_000, note: 'To the bank' })],
    [[2, 19], 11, () => countDrawer(desk)],
    [[2, 25], 2, when => enter(when, { ...vendor('Malabar Reagents'), under: 'reagents', amountPaise: 100_000 })],
    [[2, 25], 3, when => enter(when, { under: 'power', payee: 'Electricity board', amountPaise: 95_000 })],

    [[1, 2], 1, () => sync.runOnce()],
    [[1, 2], 2, () => anjali.issueClientStatement(demoId('client', VEMBANAD), { month: closed, reason: null })],
    [
      [1, 3],
      2,
      when =>
        charge(when, 'Sahyadri Reference Laboratory', 113_000, {
          invoiceNumber: 'SRL/0907',
          periodFrom: `${closed}-01`,
          periodTo: lastOfClosed,
        }),
    ],
    [[1, 4], 2, () => anjali.closeMonth(closed)],
    [[1, 5], 2, when => anjali.recordClientPayment(demoId('client', VEMBANAD), paid(when, 840_000))],
    // This receipt was found only after its month had been closed.
    [[1, 6], 2, when => enter(when, { under: 'travel', payee: 'Sample van', amountPaise: 62_000, labBusinessDay: lastOfClosed })],
    [[1, 8], 11, () => countDrawer(desk)],
    [[1, 12], 2, when => anjali.recordClientPayment(demoId('client', 'Thirumala Diagnostics'), paid(when, 1_000_000))],
    [[1, 14], 2, () => stopSelling(anjali, 'FNAC')],
    [[1, 15], 2, when => enter(when, { ...vendor('Periyar Medical Supplies'), under: 'reagents', amountPaise: 150_000 })],
    [[1, 21], 11, () => countDrawer(desk)],
    [[1, 21], 12, () => sync.runOnce()],
    [[1, 22], 2, () => decide('approved')],
    [[1, 22], 3, () => decide('refused')],
    [[1, 26], 2, when => enter(when, { kind: 'income', under: 'camps', payee: 'Rotary club', amountPaise: 250_000 })],
  ];
  // Each job gets the same `when` that sets the time of its step, so the day written in a record
  // agrees with the clock at that moment. Hour 2 means 120 minutes after the morning of that day.
  return [
    ...VISITS.map(([when, visit]) => desk.visit(visit, morningOf(dayOf(when)))),
    ...office.map(([when, hour, work]) => step(morningOf(dayOf(when)) + hour * 60 * MINUTE, () => work(when))),
  ];
}

async function oweFromBefore(desk: FrontDesk, asOf: string): Promise<void> {
  const vendorId = demoId('vendor', 'Cochin Analyser Care');
  const owed = { vendorId, asOf, amountPaise: 420_000, note: 'Yearly care of the analysers' };
  await desk.finance.setVendorOpeningBalance(await desk.as('anjali'), owed);
}

/**
 * Gives a client a special rate for a test, and then stops selling the test. The client's rates show it as "No longer offered".
 */
async function stopSelling(anjali: Administrator, shortCode: string): Promise<void> {
  const testId = demoId('test', shortCode);
  // 4000 basis points are 40 percent. The rate is saved first, while the test is still on sale.
  await anjali.saveRate(demoId('client', 'Thirumala Diagnostics'), 'test', testId, { kind: 'percent-off', basisPoints: 4000 });
  await anjali.setTestActive(testId, false);
}

async function setNoTarget(anjali: Administrator, shortCode: string): Promise<void> {
  // The update takes the whole content and the price, so both are read first and passed back with
  // only the target time changed.
  const { id, content, pricePaise } = await anjali.getCatalogTest(demoId('test', shortCode));
  await anjali.updateCatalogTest(id, { ...content, sloMinutes: null }, pricePaise);
}
