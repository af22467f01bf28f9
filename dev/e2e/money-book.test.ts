// Tests the office's money in the real window: the day book, the drawer and a vendor. It compares them with the database and the
// server.
import { calendarDate, rangeInstants } from '@orvane/domain';
import { beforeAll, expect, it } from 'vitest';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { addCounter } from '../lab-server/test/counter.ts';
import { type AtWork, ask, everythingSent, openAtWork } from './at-work.ts';

/**
 * The tests build on each other: the ₹800 that the second one leaves in the drawer is the starting
 * point of the later ones.
 */
let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('suresh');
});

const press = (name: string) => work.page.getByRole('button', { name, exact: true }).click();
const type = (name: string, text: string) => work.page.getByLabel(name, { exact: true }).fill(text);

async function open(screen: 'Day book' | 'Cash' | 'Vendors') {
  await press('Finance');
  await press(screen);
}

/**
 * Adds an expense on the open day book, leaving the form's own choices wherever the change names
 * none. The payee is typed without a click, so the dialog must open with the focus in that field.
 * The wait for the dialog to go ensures that the next step doesn't start too early.
 */
async function addExpense(payee: string, rupees: string, change: { category?: string; mode?: string; drawer?: boolean }) {
  const { page } = work;
  await press('Add expense');
  await page.keyboard.type(payee);
  if (change.category) await page.getByRole('combobox', { name: 'Category' }).selectOption(change.category);
  if (change.mode) await page.getByRole('combobox', { name: 'Paid by' }).selectOption(change.mode);
  if (change.drawer) await page.getByText('From the drawer').click();
  await type('Amount (₹)', rupees);
  await page.getByLabel('Amount (₹)').press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}

/**
 * A reason is passed only for a count that differs from what the drawer should hold. The message
 * is matched by its beginning, as its second sentence depends on whether the count tallies.
 */
async function countDrawer(rupees: string, reason?: string) {
  const { page } = work;
  await press('Count cash');
  await type('Counted amount (₹)', rupees);
  if (reason) await type('Reason for the difference', reason);
  await page.keyboard.press('Control+Enter');
  await page.getByText(/^Count saved\./).waitFor();
}

/**
 * The amount is in paise, so ₹800 is 80,000.
 */
const expected = async () => (await ask(work.page, 'drawer')).expectedPaise;

/** All log entries on the server, once this computer has sent everything. */
async function sent() {
  await everythingSent(work.page);
  // The type and the fields of the payload are put side by side in one object, so that a test can
  // match both at once.
  return work.server.lab.log.entries.map(({ type, payload }) => ({ type, ...(payload as object) }));
}

it('reads a typed date with the day first, whatever the language of the browser', async () => {
  const { page } = work;
  await open('Day book');
  await press('Add expense');
  const day = page.getByRole('dialog').locator('input[type=date]');
  await day.focus();
  // Read with the day first, this is 5 November. With the month first it would be 11 May, and the
  // value would be 2025-05-11.
  await page.keyboard.type('05112025');
  expect(await day.inputValue()).toBe('2025-11-05');
  await page.keyboard.press('Escape');
});

it('counts the drawer, pays an expense from it, and corrects the expense without taking the cash twice', async () => {
  const { page } = work;
  await open('Cash');
  // The count sets the drawer to ₹1,000, and the expense of ₹200 below brings it to ₹800.
  await countDrawer('1000', 'Float for the day');
  await open('Day book');
  await addExpense('Ponnu Tea Stal', '200', { category: 'Tea and snacks', drawer: true });
  expect(await expected()).toBe(80_000);

  await open('Cash');
  await page.getByText('₹800', { exact: true }).first().waitFor();
  await countDrawer('800');
  await page.getByText('Count saved. The count tallies.').waitFor();

  await open('Day book');
  await press('Correct Tea and snacks · Ponnu Tea Stal');
  await type('Paid to', 'Ponnu Tea Stall');
  await type('Reason for the correction', 'Spelling');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // The correction voids the first entry, which puts ₹200 back, and records a new one, which takes
  // ₹200 out. The drawer stays at 80,000 paise.
  expect(await expected()).toBe(80_000);
  const entries = await sent();
  // The list is compared in order and in length, so a further count or entry would fail the test.
  // The entry is voided before its replacement is recorded, and the second count carries no
  // reason, since it tallied.
  expect(entries.filter(({ type }) => /CashDrawerCounted|VoucherEntry/.test(type))).toMatchObject([
    { type: 'CashDrawerCounted', countedPaise: 100_000, reason: 'Float for the day' },
    { type: 'VoucherEntryRecorded', payee: 'Ponnu Tea Stal', drawer: true },
    { type: 'CashDrawerCounted', expectedPaise: 80_000, countedPaise: 80_000, reason: null },
    { type: 'VoucherEntryVoided', reason: 'Spelling' },
    { type: 'VoucherEntryRecorded', payee: 'Ponnu Tea Stall', amountPaise: 20_000, drawer: true },
  ]);
  // The server has the entry now, so the list no longer shows it as unsent.
  await page.getByText(/^Not sent yet/).waitFor({ state: 'detached' });
  await page
    .getByRole('row')
    .filter({ hasText: /^Ponnu Tea Stall/ })
    .waitFor();
});

it('records the invoice of a vendor and pays it, and the account agrees with the server', async () => {
  const { page } = work;
  await open('Vendors');
  // The vendor is read before anything is recorded, so its owed amount serves as the base of the
  // later sum.
  const [vendor] = (await ask(page, 'vendors')).filter(({ categoryKey, retired }) => categoryKey !== 'outlab' && !retired);
  if (!vendor) throw new Error('The demo lab has no supplier');
  await page.getByRole('list', { name: 'Vendors' }).getByText(vendor.name).click();
  await press('Invoice received');
  await type('Invoice no (optional)', 'MB/118');
  await type('Amount (₹)', '10,500.50');
  const category = page.getByRole('dialog').getByRole('combobox', { name: 'Category' });
  // A category that the form has already filled in is left alone. If there is none, the second
  // option in the list is taken.
  if ((await category.inputValue()) === '') await category.selectOption({ index: 1 });
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // The screen reloads by itself once the sync has sent the record to the server.
  await page.getByRole('cell', { name: 'Invoice received · No MB/118' }).waitFor();

  await open('Day book');
  // The vendor's name as payee is all that ties this expense to its account. It is paid by bank
  // transfer, so the drawer must not change.
  await addExpense(vendor.name, '4000', { mode: 'Bank transfer' });
  await sent();
  const owed = async () => (await ask(page, 'vendors')).find(({ id }) => id === vendor.id)?.owedPaise;
  // The invoice of ₹10,500.50 adds 1,050,050 paise and the payment takes off 400,000, so the
  // vendor is owed 650,050 more than before.
  expect(await owed()).toBe(vendor.owedPaise + 1_050_050 - 400_000);
  expect(await expected()).toBe(80_000);
  await open('Vendors');
  await page.getByRole('list', { name: 'Vendors' }).getByText(vendor.name).click();
  await page.getByRole('cell', { name: /^Payment/ }).waitFor();
});

it('works on without a connection, and counts everything once on two computers and the server', async () => {
  const { page, server } = work;
  // From here until the server starts again, the expense and the count are kept on this computer
  // alone.
  await server.stop();
  await open('Day book');
  await page.getByText('Sales and the balance show when the server can be reached.').waitFor();
  await addExpense('Night taxi', '350', { category: 'Travel', drawer: true });
  await page.getByRole('row').filter({ hasText: 'Night taxi' }).waitFor();
  await open('Cash');
  // ₹800 less the ₹350 for the taxi leaves ₹450, so this count tallies without a reason.
  await countDrawer('450');
  await page.getByText('Count saved. The count tallies.').waitFor();

  await server.start();
  await ask(page, 'syncNow');
  // An entry made without a connection must reach the server once, not again with each attempt to
  // send it.
  expect((await sent()).filter(entry => 'payee' in entry && entry.payee === 'Night taxi')).toHaveLength(1);
  await ask(page, 'login', 'suresh', DEMO_PASSWORD);
  const { timeZone } = await ask(page, 'counterLimits');
  // The day is taken in the lab's time zone and turned into two instants, so that this computer
  // and the server add up the same stretch of time.
  const day = calendarDate(new Date(), timeZone);
  const { from, to } = rangeInstants({ from: day, to: day }, timeZone);
  const [here, lab, book] = await Promise.all([
    ask(page, 'statementHere', from, to),
    ask(page, 'collectionStatement', { from, to }),
    ask(page, 'dayBook', { from: day, to: day }),
  ]);
  expect(lab.summary).toEqual(here.summary);
  // The drawer paid 20,000 for tea and 35,000 for the taxi, which makes 55,000. No cash came in,
  // so the net is the same amount below zero. The voided tea entry and the vendor's bank transfer
  // must not count here.
  expect(lab.summary).toMatchObject({ drawerExpensesPaise: 55_000, netCashPaise: -55_000 });
  expect(book.days.flatMap(({ lines }) => lines).filter(({ kind }) => kind === 'expense')).toMatchObject([
    { details: 'Ponnu Tea Stall', minusPaise: 20_000 },
    { details: 'Night taxi', minusPaise: 35_000 },
  ]);

  // A computer that joins now has to learn of the expenses from the server. Without the voided
  // entry, the drawer's two expenses must each be there once.
  const second = await addCounter(server, 'B', { now: () => new Date() });
  const held = await second.core.finance.entriesForDay(await second.as('suresh'), day);
  expect(held.filter(entry => entry.void === null && entry.drawer).map(({ payee }) => payee)).toEqual([
    'Ponnu Tea Stall',
    'Night taxi',
  ]);
  await second.close();
});
