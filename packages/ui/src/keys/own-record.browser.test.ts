// After a reload, or when the user comes back to a page, the record that they worked on must be open again.
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { glucose, lineOfViews } from '../../page/made-up-approvals.ts';
import { dayPage } from '../../page/made-up-invoices.ts';
import { discountRequest } from '../../page/made-up-money.ts';
import { openScene } from '../../test/scene.ts';

/** Every page with a list, and what it opens if the user's last record no longer exists. */
const LISTS: [scene: string, afterOwnHasGone: 'the first' | 'nothing'][] = [
  ['flags/screen/Flags', 'the first'],
  ['front-desk/invoices/Day', 'nothing'],
  ['front-desk/invoices/MoneyOfCashier', 'nothing'],
  ['front-desk/handover/Reports', 'nothing'],
  ['front-desk/patients/Desk', 'nothing'],
  ['laboratory/worklist/Enter', 'nothing'],
  ['laboratory/worklist/Collect', 'nothing'],
  ['laboratory/by-run/Waiting', 'nothing'],
  ['laboratory/approvals/Waiting', 'nothing'],
  ['invoicing/discount-approvals/Three', 'nothing'],
  ['finance/vendors/Office', 'the first'],
  ['invoicing/clients/Clients', 'the first'],
  ['catalog/tests/Tests', 'the first'],
  ['catalog/packages/Packages', 'the first'],
  ['catalog/equipment/Equipment', 'the first'],
  ['catalog/outlab-rates/Rates', 'the first'],
  ['letterhead/letterheads/Letterheads', 'the first'],
  ['laboratory/signatories/Departments', 'the first'],
  ['invoicing/setup/Doctors', 'the first'],
  ['admin/staff/Staff', 'the first'],
  ['admin/roles/Roles', 'the first'],
];

/**
 * Reads the ids of all matching rows at once, without waiting. If no row matches, the result is an
 * empty list, which the tests use to show that nothing is open.
 */
const idsOf = (rows: Locator) => rows.evaluateAll(rows => rows.map(row => row.dataset.row ?? ''));

// Each page is shown three times: fresh, after the user chose another row, and after the id of
// that row was made unknown. On the first visit all of these pages open a row by themselves, even
// those that later open nothing.
test.each(LISTS)(
  '%s opens the user’s last record after a reload, and %s if that record no longer exists',
  async (address, afterOwnHasGone) => {
    const scene = await openScene(address, { clockAt: '2026-11-08T07:00:00Z' });
    const rows = scene.locator('[data-row]');
    const open = rows.and(scene.locator('[aria-current]'));
    // Shows the same scene again in the same window, so what the page stored there is still
    // available. The extra second on the clock gives the page time to open a row after the list
    // has appeared.
    async function refresh() {
      await scene.evaluate(address => window.showScene(address), address);
      await rows.first().waitFor();
      await scene.clock.runFor(1000);
    }
    await open.waitFor();
    const first = await idsOf(open);
    // Takes a row that isn't open yet. With the row that opens by itself, the test couldn't tell a
    // remembered record from the default one.
    const [own = ''] = await idsOf(rows.and(scene.locator(':not([aria-current])')));
    await scene.locator(`[data-row="${own}"]`).click();
    await scene.clock.runFor(1000);
    await refresh();
    // Comparing the whole list also proves that no second row is marked as open.
    expect(await idsOf(open)).toEqual([own]);
    // Only on the page for collecting samples does the open record take the focus from the list.
    const hasKeyboard = await scene.evaluate(() => document.activeElement !== document.body);
    expect(hasKeyboard).toBe(address === 'laboratory/worklist/Collect');

    // The page keeps the id of the last record in `window.name`. Replacing it there has the same
    // effect as deleting the record: the page remembers an id that no row has.
    await scene.evaluate(own => {
      window.name = window.name.replaceAll(own, 'gone');
    }, own);
    await refresh();
    // "The first" means the row that the page opened on the first visit, before the user chose
    // one.
    expect(await idsOf(open)).toEqual(afterOwnHasGone === 'the first' ? first : []);
  },
);

test.each([
  ['invoicing/clients/Clients', 'Search clients', 'Vembanad Nursing Home'],
  ['catalog/tests/Tests', 'Search tests', 'CBC'],
  ['admin/staff/Staff', 'Search staff', 'Anjali Varkala'],
])('in %s the user’s last record opens after a reload, until a search finds another one', async (address, search, name) => {
  const scene = await openScene(address);
  const open = scene.locator('[data-row][aria-current]');
  // The second row is chosen because a fresh page could open the first one without remembering
  // anything.
  await scene.locator('[data-row]').nth(1).click();
  await scene.evaluate(address => window.showScene(address), address);
  await open.waitFor();
  // Makes sure that the remembered record isn't already the one searched for. Otherwise the last
  // check would pass without any effect of the search.
  expect(await open.textContent()).not.toContain(name);
  await scene.getByLabel(search).fill(name);
  // The list reacts to the search with a delay, so the check is repeated until exactly one row is
  // open and it contains the name.
  await expect.poll(() => open.allTextContents()).toEqual([expect.stringContaining(name)]);
});

test.each([
  ['finance/vendors/Office', 'New vendor'],
  ['invoicing/clients/Clients', 'New client'],
  ['admin/staff/Staff', 'New staff member'],
  ['front-desk/patients/Desk', 'New patient'],
])('in %s the user’s last record opens again after "%s" is cancelled or the page reloads', async (address, label) => {
  const scene = await openScene(address);
  const open = scene.locator('[data-row][aria-current]');
  await scene.locator('[data-row]').nth(1).click();
  const own = await idsOf(open);
  await scene.getByRole('button', { name: label }).click();
  // While the form for a new record is shown, no row is open. Waiting for this proves that the
  // form has really replaced the record, so the later wait can't succeed with the old row.
  await open.waitFor({ state: 'detached' });
  await scene.getByRole('button', { name: 'Cancel' }).click();
  await open.waitFor();
  expect(await idsOf(open)).toEqual(own);
  // The second round leaves the form by a reload instead of Cancel. The unfinished new record must
  // not replace the remembered one.
  await scene.getByRole('button', { name: label }).click();
  await open.waitFor({ state: 'detached' });
  await scene.evaluate(address => window.showScene(address), address);
  await open.waitFor();
  expect(await idsOf(open)).toEqual(own);
});

test('a letterhead that was just created and designed is open after a reload', async () => {
  const address = 'letterhead/letterheads/Letterheads';
  const scene = await openScene(address);
  await scene.getByRole('button', { name: 'Duplicate' }).click();
  // The copy is created and its design opens before the reload. Reloading earlier could interrupt
  // the creation.
  await scene.getByRole('figure', { name: 'Letterhead page' }).waitFor();
  await scene.evaluate(address => window.showScene(address), address);
  expect(await scene.locator('[data-row][aria-current]').textContent()).toContain('Copy of ');
});

test('for users who make invoices, the page starts with a new invoice, whatever was open before', async () => {
  const address = 'front-desk/invoices/DayOfMaker';
  const scene = await openScene(address, { clockAt: '2026-11-08T07:00:00Z' });
  // Another invoice is opened first, to show that on this page the remembered record doesn't win
  // over the new invoice.
  await scene.locator('[data-row]').nth(1).click();
  await scene.evaluate(address => window.showScene(address), address);
  await scene.clock.runFor(1000);
  expect(await scene.locator('[data-row][aria-current]').getAttribute('aria-label')).toBe('New patient');
});

/**
 * The third column builds a response from record numbers in the form that the request of this page
 * needs. Without numbers it is an empty list.
 */
const DECIDED: [
  address: string,
  request: 'workInvoiceList' | 'listDiscountRequests',
  answerWith: (numbers: number[]) => ReturnType<typeof dayPage> | ReturnType<typeof discountRequest>[],
][] = [
  ['laboratory/approvals/Nothing', 'workInvoiceList', numbers => dayPage(numbers.map(number => lineOfViews([glucose(number)])))],
  ['invoicing/discount-approvals/Empty', 'listDiscountRequests', numbers => numbers.map(number => discountRequest(number))],
];
test.each(DECIDED)(
  'in %s the first row opens automatically again once all rows were decided',
  async (address, request, answerWith) => {
    // The list request is held, so the test decides for each visit which rows the page receives.
    const scene = await openScene(address, { held: [request] });
    const open = scene.locator('[data-row][aria-current]');
    async function show(...numbers: number[]) {
      await scene.evaluate(address => window.showScene(address), address);
      // The request must have been made before its calls are counted. With a count of zero, the
      // loop below would answer nothing and the page would stay empty.
      await expect.poll(async () => (await scene.calls(request)).length).toBeGreaterThan(0);
      for (const _ of await scene.calls(request)) await scene.answer(request, answerWith(numbers));
    }
    await show(1);
    await open.waitFor();
    // The empty list in between is what matters. After `show(1)`, record 1 is the user's last one,
    // and in `show(2, 3)` it no longer exists. The table at the top expects these two kinds of
    // page to open nothing then, but once the list was empty, a row must open by itself again.
    await show();
    await scene.getByText(/^Nothing (is )?waiting for approval$/).waitFor();
    await show(2, 3);
    await open.waitFor();
  },
);
