/*
 * Runs the reports page in a browser with made-up answers and checks what the user sees, what is
 * printed and which requests are sent. Each test opens a scene with a fixed clock, then works
 * through the page by roles and names. To test timing, a test holds a request, acts while it is
 * pending, and then answers or refuses it. The order of these steps matters: a hold has to be in
 * place before the action that sends the request. Several tests read amounts back from the visible
 * tables and add them up at different window widths.
 */
import { expect, test } from 'vitest';
import {
  BY_DAY,
  DISCOUNTS_AND_REFUNDS,
  REPORT_ANSWERS,
  salesFigures,
  TURNAROUND,
} from '../../../page/made-up-finance-reports.ts';
import { invoiceRow, STATEMENT } from '../../../page/made-up-money.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * This is 11:30 am on 21 November in the lab's time zone, which is 5 hours 30 minutes ahead of
 * UTC. The times "As of 11:30 am" below come from it.
 */
const NOW = '2026-11-21T06:00:00Z';
/**
 * The month that the page selects at first. It ends today, not on the 30th.
 */
const MONTH = { from: '2026-11-01', to: '2026-11-21' };

/**
 * The options come after the clock, so a test can replace the time as well. The scene name selects
 * the kind of user.
 */
const openReports = (options: Parameters<typeof openScene>[1] = {}, scene = 'Owner') =>
  openScene(`finance/reports/${scene}`, { clockAt: NOW, ...options });
const choose = (scene: SceneWindow, report: string) =>
  scene.getByRole('navigation', { name: 'Reports' }).getByRole('button', { name: report, exact: true }).click();
const previousMonth = (scene: SceneWindow) => scene.getByRole('button', { name: 'Previous month' }).click();
/**
 * The exact name is needed because "Refunds" is also the beginning of "Refunds and cancellations".
 */
const tab = (scene: SceneWindow, name: string) => scene.getByRole('tab', { name, exact: true }).click();
/**
 * The label becomes part of a regular expression, so special characters in it would have to be
 * escaped. The text has to start with the label, which keeps a word in another tile's detail from
 * matching.
 */
const figure = (scene: SceneWindow, group: string, label: string) =>
  scene
    .getByRole('group', { name: group })
    .locator('div', { hasText: new RegExp(`^${label}`) })
    .first()
    .innerText();
/** Returns the text of each row of the table, starting with the heading. */
const rows = (scene: SceneWindow, table: string) =>
  scene.getByRole('table', { name: table, exact: true }).getByRole('row').allInnerTexts();

test('clicking a day in the month opens its full statement from the top, and the next report shows the same day', async () => {
  // The low window makes the page scroll, otherwise the check that the statement starts at its top
  // would prove little.
  const scene = await openReports({ viewport: { width: 1024, height: 500 } });
  await scene.getByRole('button', { name: 'Open the statement of Fri 20 Nov' }).click();
  await scene.getByRole('table', { name: 'Invoices' }).waitFor();
  const heading = scene.getByRole('heading', { name: 'Collection statement' });
  // The heading must have the focus and lie below the upper edge of the window.
  expect(await heading.evaluate(title => [title === document.activeElement, title.getBoundingClientRect().top > 0])).toEqual([
    true,
    true,
  ]);
  expect(await scene.getByRole('table', { name: 'Collection by day' }).count()).toBe(0);
  // The statement is requested by instants: 20 November in the lab begins at 18:30 UTC on the 19th
  // and ends one millisecond before 18:30 on the 20th.
  expect((await scene.calls('collectionStatement')).at(-1)).toEqual([
    { from: '2026-11-19T18:30:00.000Z', to: '2026-11-20T18:29:59.999Z' },
  ]);
  // This report doesn't depend on days, so the picker disappears. The chosen day must survive the
  // visit, as the next report shows.
  await choose(scene, 'Clients owed by age');
  expect(await scene.getByRole('group', { name: 'Range' }).count()).toBe(0);
  await choose(scene, 'Turnaround');
  // Turnaround is requested by calendar days, not instants, so the same day appears as a plain
  // date.
  expect((await scene.calls('turnaround')).at(-1)).toEqual([{ from: '2026-11-20', to: '2026-11-20' }]);
  expect(await scene.getByRole('group', { name: 'Print or save' }).count()).toBe(1);
});

test('today’s collection statement reloads after a sync, and the screen and the paper say when it was loaded', async () => {
  const scene = await openReports();
  await scene.getByText('As of 11:30 am').waitFor();
  // While the month is shown, a sync must not request any statement. Comparing with the earlier
  // number of calls proves that.
  const ofMonth = (await scene.calls('collectionStatement')).length;
  await scene.finishSync();
  expect(await scene.calls('collectionStatement')).toHaveLength(ofMonth);

  await scene.getByRole('radio', { name: 'Day' }).check();
  await scene.getByRole('button', { name: 'Open invoice R1-081126-1001-001' }).waitFor();
  // Holding the statement keeps the reload pending, so the test can look at the page before the
  // answer arrives.
  await scene.hold('collectionStatement', 'printTable');
  // 07:30 UTC is 1:00 pm in the lab. The new time may appear only once the new figures do.
  await scene.clock.setFixedTime('2026-11-21T07:30:00Z');
  await scene.finishSync();
  // The reload is still waiting, so the old figures keep their old time.
  expect(await scene.getByText('As of 11:30 am').count()).toBe(1);
  await scene.answer('collectionStatement', { ...STATEMENT, invoices: [invoiceRow(7)] });
  await scene.getByRole('button', { name: /^Open invoice .*-007$/ }).waitFor();
  await scene.getByText('As of 1:00 pm').waitFor();
  await scene.getByRole('button', { name: 'Print' }).click();
  expect(await scene.calls('printTable')).toMatchObject([[{ subtitle: '21-Nov-2026, as of 1:00 pm' }, {}]]);

  await scene.getByRole('button', { name: 'Previous day' }).click();
  await scene.answer('collectionStatement', STATEMENT);
  // A past day isn't marked with a time on the screen.
  expect(await scene.getByText('As of').count()).toBe(0);
});

test('if the reload of today’s collection statement fails, its last figures stay and say when they were loaded', async () => {
  const scene = await openReports();
  await scene.getByRole('radio', { name: 'Day' }).check();
  const line = scene.getByRole('button', { name: 'Open invoice R1-081126-1001-001' });
  await line.waitFor();
  // The figures in this group are compared as a whole, before and after the failed reload.
  const cash = scene.getByRole('group', { name: 'Cash in the drawer' });
  const before = await cash.innerText();
  await scene.hold('collectionStatement');
  await scene.clock.setFixedTime('2026-11-21T07:30:00Z');
  await scene.finishSync();
  await scene.refuse('collectionStatement', 'NEEDS_ONLINE_LOGIN');
  await scene.getByText('your online login has ended').waitFor();
  // The invoice, the old time and the cash figures are all still there, so a failed reload took
  // nothing away.
  expect([await line.count(), await scene.getByText('As of 11:30 am').count(), await cash.innerText()]).toEqual([1, 1, before]);

  await scene.getByRole('button', { name: 'Previous day' }).click();
  await scene.refuse('collectionStatement', 'NEEDS_ONLINE_LOGIN');
  // Old figures may stay only for the same day. After moving to another day, today's invoice must
  // be gone even though that request failed as well.
  expect(await line.count()).toBe(0);
});

test('what clients owe is loaded again after each sync, and the screen and the paper say when', async () => {
  const scene = await openReports();
  await choose(scene, 'Clients owed by age');
  await scene.getByText('As of 21 Nov 2026, 11:30 am').waitFor();
  await scene.hold('clientsOutstanding', 'printTable');
  await scene.clock.setFixedTime('2026-11-21T07:30:00Z');
  await scene.finishSync();
  // Leaves out the first client, so its name must vanish from the page after the reload.
  const stillOwing = REPORT_ANSWERS.clientsOutstanding.slice(1);
  await scene.answer('clientsOutstanding', stillOwing);
  await scene.getByText('As of 21 Nov 2026, 1:00 pm').waitFor();
  expect(await scene.getByText('Kuttanad Health Centre').count()).toBe(0);
  await scene.finishSync();
  await scene.refuse('clientsOutstanding', 'OFFLINE');
  await scene.getByText('Reports need the internet.').waitFor();
  await scene.getByRole('button', { name: 'Print' }).click();
  // After a refused reload, the paper still carries the time of the last figures that did arrive.
  // The period is null because the report has no days.
  expect(await scene.calls('printTable')).toMatchObject([[{ subtitle: '21-Nov-2026, as of 1:00 pm' }, null]]);
});

test('a month’s days are listed below their totals, newest first, with built-in payment modes before the lab’s own', async () => {
  // The window is wide so that the headings and columns compared below have room.
  const scene = await openReports({ viewport: { width: 1900, height: 900 } });
  await scene.getByText('November so far').waitFor();
  // The rows are the headings, then the total, then the newest day.
  const [heading, total, newest] = await rows(scene, 'Collection by day');
  expect(heading?.split(/\s*\t\s*/)).toEqual([
    expect.stringContaining('Day'),
    'Invoices',
    'Sales',
    'Cash',
    'UPI',
    'Card',
    'Bank',
    'wallet',
    ...['Refunded', 'Cancelled', 'Collected'].map(name => expect.stringContaining(name)),
    'Pending',
  ]);
  // The row adds up: 13,140 + 6,570 + 120.50 collected by mode, minus 1,200 refunded, is
  // 18,630.50. The cancelled 350 isn't part of that sum.
  expect(total?.split(/\s*\t\s*/)).toEqual([
    'November so far',
    '5',
    '₹21,900',
    '₹13,140',
    '₹6,570',
    '₹0',
    '₹0',
    '₹120.50',
    '-₹1,200',
    '-₹350',
    '₹18,630.50',
    '₹2,190',
  ]);
  expect(newest).toMatch(/^Sat 21 Nov/);
});

const WIDTHS = [1024, 1366, 1536, 1600, 1920];

/** A month and one of its days, with amounts as long as those of a large lab. */
const busySales = (collectedByMode: Record<string, number>) => {
  // The parts are chosen to match the net amount of one day in paise: 32,557,000 - 1,234,550 -
  // 350,000 + 100,000 + 162,100 = 31,234,550. If you change one part, change the net amount too.
  const figures = (days: number) =>
    salesFigures(31_234_550 * days, {
      grossPaise: 32_557_000 * days,
      discountPaise: 1_234_550 * days,
      cancellationsPaise: 350_000 * days,
      serviceChargePaise: 100_000 * days,
      taxPaise: 162_100 * days,
      collectedByMode: Object.fromEntries(Object.entries(collectedByMode).map(([mode, paise]) => [mode, paise * days])),
      refundedPaise: 125_000 * days,
    });
  const day = { key: '2026-11-20', label: '20-Nov-2026', figures: figures(1), patientInvoiceIds: [] };
  // The total is 28 times the day, although one day is listed. This gives the totals row the
  // longer amounts of a month.
  return { groups: [day], total: figures(28) };
};

/** Returns the visible amounts of each row in paise, by the heading of their column. */
async function shownAmounts(scene: SceneWindow, table: string): Promise<Map<string, number>[]> {
  // The visible text of a row has a tab between its cells, and columns hidden at this width are
  // missing from it. So headings and amounts line up by position.
  const [headings = [], ...lines] = (await rows(scene, table)).map(text => text.split('\t').map(cell => cell.trim()));
  // Keeps digits, points and minus signs: "-₹1,200" becomes -120000 and "₹120.50" becomes 12050.
  // Rounding removes the tiny errors of decimal fractions.
  const paiseOf = (text = '') => Math.round(Number(text.replace(/[^\d.-]/g, '')) * 100);
  // Columns are known by the first word of their visible heading, such as "Gross" or "Coll.". Two
  // headings with the same first word would overwrite each other.
  return lines.map(cells => new Map(headings.map((heading, at) => [heading.split(/\s/)[0] ?? '', paiseOf(cells[at])])));
}

/**
 * A column that isn't shown counts as zero, so one list of headings serves several layouts.
 */
const sumOf = (amounts: Map<string, number>, headings: readonly string[]) =>
  headings.reduce((total, heading) => total + (amounts.get(heading) ?? 0), 0);

/** Returns the amounts that touch the amount to their left, so that both look like one number. */
const touchingAmounts = (scene: SceneWindow, table: string) =>
  scene.getByRole('table', { name: table, exact: true }).evaluate(place =>
    [...place.querySelectorAll('tr')].flatMap(row => {
      // Skips empty and hidden cells, so an amount is compared with the visible one before it, not
      // with a gap.
      const texts = [...row.querySelectorAll('td')]
        .filter(cell => cell.textContent !== '' && cell.checkVisibility())
        .map(cell => {
          // Measures the text itself, because the boxes of neighbouring cells can touch even if
          // their words are far apart.
          const words = document.createRange();
          words.selectNodeContents(cell);
          // A rectangle's values are getters that spreading doesn't copy, so it is turned into a
          // plain object first.
          return { text: cell.textContent, ...words.getBoundingClientRect().toJSON() };
        });
      // Amounts with less than 2 pixels between them count as touching. The first cell has no left
      // neighbour, so the comparison is with NaN and is false.
      return texts.filter(({ left }, at) => left < texts[at - 1]?.right + 2).map(({ text }) => text);
    }),
  );

test.each<Record<string, number>>([
  { cash: 12_534_000, upi: 9_875_000, card: 3_450_050 },
  { cash: 12_534_000, upi: 9_875_000, card: 3_450_050, bank: 1_250_000, cheque: 750_000, wallet: 99_900 },
])('in every window, the payment modes of a day add up to what was collected: %o', async collectedByMode => {
  const scene = await openReports({ held: ['salesSummary'] });
  // Each request that is already waiting needs its own answer, so this answers once per recorded
  // call.
  for (const _ of await scene.calls('salesSummary')) await scene.answer('salesSummary', busySales(collectedByMode));
  for (const width of WIDTHS) {
    await scene.setViewportSize({ width, height: 900 });
    const lines = await shownAmounts(scene, 'Collection by day');
    // The totals row and the one day.
    expect(lines).toHaveLength(2);
    for (const line of lines) {
      const modes = ['Cash', 'UPI', 'Card', 'Bank', 'cheque', 'wallet'];
      // Refunds carry a minus sign in this table, so they are added. For the first set, 12,534,000
      // + 9,875,000 + 3,450,050 - 125,000 gives 25,734,050 paise.
      expect(sumOf(line, [...modes, 'Refund']), `${width}`).toBe(line.get('Coll.'));
    }
    expect(await touchingAmounts(scene, 'Collection by day'), `${width}`).toEqual([]);
  }
});

test('at every window width, the visible parts of the net sales add up to the net sales', async () => {
  const scene = await openReports();
  await choose(scene, 'Sales');
  const before = await scene.calls('salesSummary');
  await scene.hold('salesSummary');
  await tab(scene, 'By channel');
  // Skips the requests sent before the hold, because they already have their answers.
  for (const _ of (await scene.calls('salesSummary')).slice(before.length)) {
    await scene.answer('salesSummary', busySales({ cash: 12_534_000 }));
  }
  for (const width of WIDTHS) {
    await scene.setViewportSize({ width, height: 900 });
    for (const line of await shownAmounts(scene, 'Sales')) {
      // Without the gross column at this width, the visible columns can't give the net amount, so
      // there is nothing to add up.
      if (!line.has('Gross')) continue;
      // This table shows what is taken off without a minus sign, so it is subtracted here.
      const less = sumOf(line, ['Discount', 'Cancelled']);
      expect(sumOf(line, ['Gross', 'Service', 'Tax']) - less, `${width}`).toBe(line.get('Net'));
    }
    expect(await touchingAmounts(scene, 'Sales'), `${width}`).toEqual([]);
  }
});

test('at every window width, the amounts of a large client don’t touch each other', async () => {
  const scene = await openReports({ held: ['clientPerformance'] });
  await choose(scene, 'Sales');
  await tab(scene, 'By client');
  // Long but consistent amounts: cash and credit make up the total, as do the two counts below
  // with 312 + 845 = 1157.
  const amounts = { totalPaise: 31_234_550, discountPaise: 1_234_550, cashPaise: 11_234_550, creditPaise: 20_000_000 };
  const received = { collectedPaise: 10_034_550, balancePaise: 21_200_050 };
  const counts = { cashDrawerCount: 312, creditCount: 845, totalCount: 1157 };
  const line = { client: 'City Hospital', ...amounts, ...received, ...counts, patientInvoiceIds: [] };
  for (const _ of await scene.calls('clientPerformance')) await scene.answer('clientPerformance', [line]);
  for (const width of WIDTHS) {
    await scene.setViewportSize({ width, height: 900 });
    expect(await touchingAmounts(scene, 'Client'), `${width}`).toEqual([]);
  }
});

test.each([
  ['By tag', 'The total counts every invoice once, also those with several tags or none'],
  ['By doctor', 'Invoices and gross include cancelled ones; net does not, but includes service charge and tax'],
  ['By client', 'Invoices and discount include cancelled ones; total does not, but includes service charge and tax'],
  ['By test', 'Prices as billed; discounts are not taken off'],
])('the sales %s say on the screen and on paper why the figures don’t add up', async (view, note) => {
  const scene = await openReports();
  await choose(scene, 'Sales');
  await tab(scene, view);
  await scene.getByText(`${note}.`).waitFor();
  await scene.hold('printTable');
  await scene.getByRole('button', { name: 'Print' }).click();
  // On paper the note follows the days and the time, without the full stop that the screen adds.
  expect(await scene.calls('printTable')).toMatchObject([
    [{ subtitle: `01-Nov-2026 to 21-Nov-2026, as of 11:30 am - ${note}` }, MONTH],
  ]);
  await scene.answer('printTable', { outcome: 'printed' });
  await tab(scene, 'By channel');
  // The note belongs to one view, so it has to disappear when another is opened.
  await scene.getByText(`${note}.`).waitFor({ state: 'detached' });
});

test('a response for days that are no longer selected is ignored', async () => {
  const scene = await openReports();
  await choose(scene, 'Turnaround');
  await scene.getByText('95 min late').waitFor();
  await scene.hold('turnaround');
  await previousMonth(scene);
  // While October is loading, November's figures must not stand under the new dates.
  expect(await scene.getByText('95 min late').count()).toBe(0);
  await previousMonth(scene);
  // The newer request, for September, is answered first with late tests. The older one for October
  // then arrives empty and must not replace them.
  await scene.answer('turnaround', TURNAROUND, 1);
  await scene.answer('turnaround', { byDepartment: [], byTest: [], sloBreaches: [] });
  await scene.getByText('95 min late').waitFor();
  expect((await scene.calls('turnaround')).at(-1)).toEqual([{ from: '2026-09-01', to: '2026-09-30' }]);
});

/**
 * Opens the sales report and selects another month. The requests for the tiles and the table are still waiting for a response.
 */
async function openSales() {
  const scene = await openReports();
  await choose(scene, 'Sales');
  // Waits until the first month has loaded, so that the requests held next belong to the other
  // month alone.
  await scene.getByRole('cell', { name: 'All departments' }).waitFor();
  await scene.hold('salesSummary', 'departmentSales');
  await previousMonth(scene);
  return scene;
}
/**
 * An answer without rows is enough, because the tests that use it look at the tiles.
 */
const NO_SALES = { ...MONTH, rows: [], discountPaise: 0 };

test('"Try again" below the sales tiles also reloads the tiles if they failed', async () => {
  const scene = await openSales();
  const problem = scene.getByText('Reports need the internet');
  await scene.refuse('salesSummary', 'OFFLINE');
  // The table's request is still waiting, so no message is shown yet.
  expect(await problem.count()).toBe(0);
  await scene.refuse('departmentSales', 'OFFLINE');
  // Both requests have failed now, but the user sees the message once, not twice.
  expect(await problem.count()).toBe(1);
  await scene.getByRole('button', { name: 'Try again' }).click();
  await scene.answer('departmentSales', NO_SALES);
  await scene.answer('salesSummary', BY_DAY);
  expect(await figure(scene, 'Sales figures', 'Net sales')).toContain('₹21,900');
  expect(await problem.count()).toBe(0);
});

test('if only the sales tiles fail, they show an error and only they are reloaded', async () => {
  const scene = await openSales();
  await scene.answer('departmentSales', NO_SALES);
  await scene.refuse('salesSummary', 'OFFLINE');
  // Remembers the table's requests, to prove at the end that trying again didn't send another one.
  const asked = await scene.calls('departmentSales');
  await scene.getByRole('button', { name: 'Try again' }).click();
  await scene.answer('salesSummary', BY_DAY);
  expect(await figure(scene, 'Sales figures', 'Net sales')).toContain('₹21,900');
  expect(await scene.calls('departmentSales')).toEqual(asked);
});

test('two clients with the same name each open their own invoices, which scroll into view', async () => {
  const scene = await openReports({ viewport: { width: 1024, height: 500 } });
  await choose(scene, 'Sales');
  await tab(scene, 'By client');
  // Calls click() on the element itself, because the test library's click would scroll to it first.
  await scene
    .getByRole('button', { name: 'Open City Hospital' })
    .nth(1)
    .evaluate((open: HTMLElement) => open.click());
  const invoice = scene.getByRole('button', { name: 'Open invoice R1-081126-1002-002' });
  await invoice.waitFor();
  for (const part of [scene.getByRole('heading', { name: 'Invoices of City Hospital' }), invoice]) {
    // Looks up what is drawn just inside the upper left corner of the element. If it is covered or
    // outside the window, another element or null is found and the result is false.
    const isSeen = (part: Element) => {
      const { left, top } = part.getBoundingClientRect();
      return part.contains(document.elementFromPoint(left + 2, top + 2));
    };
    expect(await part.evaluate(isSeen)).toBe(true);
  }
  // Both rows have the same name, so marking them by name would select two.
  expect(await scene.locator('tr[aria-selected=true]').count()).toBe(1);
  await scene.getByRole('button', { name: 'Open City Hospital' }).first().click();
  // Opening the first client replaces the invoices of the second instead of adding to them.
  await invoice.waitFor({ state: 'detached' });
  await scene.getByRole('button', { name: /^Open invoice R1-/ }).waitFor();
});

test('a refused discount is listed but not counted, and refunds are printed as filtered on the screen', async () => {
  const scene = await openReports();
  await choose(scene, 'Discounts and refunds');
  expect(await figure(scene, 'Discount figures', 'Discounts given')).toMatch(/₹650\s+on 3 invoices/);
  // All three requests are counted here whatever became of them: 1 + 1 + 1 = 3.
  expect(await figure(scene, 'Discount figures', 'Asked above')).toMatch(/3\s+1 approved · 1 refused · 1 waiting/);
  expect((await rows(scene, 'Every discount')).at(-1)).toMatch(/4 tests\s+₹600/);
  await tab(scene, 'Refunds and cancellations');
  await tab(scene, 'Refunds');
  expect((await rows(scene, 'Refunds and cancellations'))[1]).toContain('-₹450');
  // The filter shows refunds, but the tiles still cover cancellations as well.
  expect(await figure(scene, 'Refund and cancellation figures', 'Cancelled')).toContain('₹2,000');
  await scene.hold('printTable');
  await scene.getByRole('button', { name: 'Print' }).click();
  // The empty default keeps a missing call from throwing here, so the comparison below fails with
  // a clear difference instead.
  const [[table, period] = []] = await scene.calls('printTable');
  // Collects each invoice number on the printed table. Just the one of the refund may be there,
  // which shows that the filter reached the paper.
  expect([table, JSON.stringify(table).match(/R1-\d{6}-1100-\d{3}/g), period]).toEqual([
    expect.objectContaining({ title: 'Refunds only' }),
    [DISCOUNTS_AND_REFUNDS.undone[0]?.number],
    MONTH,
  ]);
});

test('after an offline login every report says why it is empty, and no report sends a request', async () => {
  const scene = await openReports({}, 'LoggedInOffline');
  for (const report of await scene.getByRole('navigation', { name: 'Reports' }).getByRole('button').allInnerTexts()) {
    await choose(scene, report);
    await scene.getByText('You logged in offline').first().waitFor();
    expect(await scene.getByRole('group', { name: 'Print or save' }).count(), report).toBe(0);
  }
  // Two kinds of calls are allowed because they don't load a report. Anything else in the log
  // makes the test fail.
  expect((await scene.log()).filter(call => !/^(counterLimits|canOpenEntry)/.test(call))).toEqual([]);
});

test('no report sends a request while the selected range is invalid', async () => {
  const scene = await openReports();
  await choose(scene, 'Money paid out');
  await scene.getByRole('radio', { name: 'Custom' }).check();
  await scene.getByLabel('From', { exact: true }).fill('2026-11-21');
  await scene.getByLabel('To', { exact: true }).fill('2026-11-02');
  await scene.getByText('The range ends before it starts.').waitFor();
  // Taken after the message appears, because filling in the fields one by one can pass through a
  // valid range that is still requested.
  const asked = await scene.calls('paidOut');
  // The tiles fall back to zero instead of keeping figures for days that are no longer selected.
  expect(await figure(scene, 'Paid out figures', 'Paid out')).toMatch(/₹0\s+0 payments/);
  for (const report of ['Sales', 'Discounts and refunds', 'Outlab costs', 'Collection statement']) await choose(scene, report);
  // The other two reports weren't opened before the range became invalid, so their lists of calls
  // must be empty.
  expect([await scene.calls('paidOut'), await scene.calls('departmentSales'), await scene.calls('outlabCosts')]).toEqual([
    asked,
    [],
    [],
  ]);
});

test('a user who may only approve results sees only the turnaround report, with days counted in UTC', async () => {
  const scene = await openReports({}, 'Approver');
  await scene.getByRole('heading', { name: 'Turnaround' }).waitFor();
  // With a single report there is nothing to choose from, so the list of reports isn't shown.
  expect(await scene.getByRole('navigation', { name: 'Reports' }).count()).toBe(0);
  await scene.getByText('The lab’s time zone can’t be read here, so days are counted in UTC.').waitFor();
});
