// Whoever refreshes a list, or comes back to it, types on for their own record.
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { glucose, lineOfViews } from '../../page/made-up-approvals.ts';
import { dayPage } from '../../page/made-up-invoices.ts';
import { discountRequest } from '../../page/made-up-money.ts';
import { openScene } from '../../test/scene.ts';

/** Every screen with a list, and what opens by itself where one's own record has gone. */
const LISTS: [scene: string, afterOwnHasGone: 'the first' | 'nothing'][] = [
  ['flags/screen/Flags', 'the first'],
  ['front-desk/invoices/Day', 'nothing'],
  ['front-desk/invoices/MoneyOfCashier', 'nothing'],
  ['front-desk/handover/Reports', 'nothing'],
  ['patients/screen/Desk', 'nothing'],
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

const idsOf = (rows: Locator) => rows.evaluateAll(rows => rows.map(row => row.dataset.row ?? ''));

test.each(LISTS)('%s opens one’s own record again, and where that has gone %s', async (address, afterOwnHasGone) => {
  const scene = await openScene(address, { clockAt: '2026-11-08T07:00:00Z' });
  const rows = scene.locator('[data-row]');
  const open = rows.and(scene.locator('[aria-current]'));
  async function refresh() {
    await scene.evaluate(address => window.showScene(address), address);
    await rows.first().waitFor();
    await scene.clock.runFor(1000);
  }
  await open.waitFor();
  const first = await idsOf(open);
  const [own = ''] = await idsOf(rows.and(scene.locator(':not([aria-current])')));
  await scene.locator(`[data-row="${own}"]`).click();
  await scene.clock.runFor(1000);
  await refresh();
  expect(await idsOf(open)).toEqual([own]);
  // The open record takes it from the list only where samples are taken.
  const hasKeyboard = await scene.evaluate(() => document.activeElement !== document.body);
  expect(hasKeyboard).toBe(address === 'laboratory/worklist/Collect');

  await scene.evaluate(own => {
    window.name = window.name.replaceAll(own, 'gone');
  }, own);
  await refresh();
  expect(await idsOf(open)).toEqual(afterOwnHasGone === 'the first' ? first : []);
});

test.each([
  ['invoicing/clients/Clients', 'Search clients', 'Vembanad Nursing Home'],
  ['catalog/tests/Tests', 'Search tests', 'CBC'],
  ['admin/staff/Staff', 'Search staff', 'Anjali Varkala'],
])('in %s one’s own, back after a refresh, makes way for whoever is searched for', async (address, search, name) => {
  const scene = await openScene(address);
  const open = scene.locator('[data-row][aria-current]');
  await scene.locator('[data-row]').nth(1).click();
  await scene.evaluate(address => window.showScene(address), address);
  await open.waitFor();
  expect(await open.textContent()).not.toContain(name);
  await scene.getByLabel(search).fill(name);
  await expect.poll(() => open.allTextContents()).toEqual([expect.stringContaining(name)]);
});

test.each([
  ['finance/vendors/Office', 'New vendor'],
  ['invoicing/clients/Clients', 'New client'],
  ['admin/staff/Staff', 'New staff member'],
  ['patients/screen/Desk', 'New patient'],
])('in %s one’s own is open again once “%s” is cancelled, or gone with a refresh', async (address, label) => {
  const scene = await openScene(address);
  const open = scene.locator('[data-row][aria-current]');
  await scene.locator('[data-row]').nth(1).click();
  const own = await idsOf(open);
  await scene.getByRole('button', { name: label }).click();
  await open.waitFor({ state: 'detached' });
  await scene.getByRole('button', { name: 'Cancel' }).click();
  await open.waitFor();
  expect(await idsOf(open)).toEqual(own);
  await scene.getByRole('button', { name: label }).click();
  await open.waitFor({ state: 'detached' });
  await scene.evaluate(address => window.showScene(address), address);
  await open.waitFor();
  expect(await idsOf(open)).toEqual(own);
});

test('a letterhead that was designed in the list’s place is one’s own, also one just made', async () => {
  const address = 'letterhead/letterheads/Letterheads';
  const scene = await openScene(address);
  await scene.getByRole('button', { name: 'Duplicate' }).click();
  await scene.getByRole('figure', { name: 'Letterhead page' }).waitFor();
  await scene.evaluate(address => window.showScene(address), address);
  expect(await scene.locator('[data-row][aria-current]').textContent()).toContain('Copy of ');
});

test('whoever makes invoices begins with a new one, whatever was open before', async () => {
  const address = 'front-desk/invoices/DayOfMaker';
  const scene = await openScene(address, { clockAt: '2026-11-08T07:00:00Z' });
  await scene.locator('[data-row]').nth(1).click();
  await scene.evaluate(address => window.showScene(address), address);
  await scene.clock.runFor(1000);
  expect(await scene.locator('[data-row][aria-current]').getAttribute('aria-label')).toBe('New patient');
});

const DECIDED: [
  address: string,
  request: 'workInvoiceList' | 'listDiscountRequests',
  answerWith: (numbers: number[]) => ReturnType<typeof dayPage> | ReturnType<typeof discountRequest>[],
][] = [
  ['laboratory/approvals/Nothing', 'workInvoiceList', numbers => dayPage(numbers.map(number => lineOfViews([glucose(number)])))],
  ['invoicing/discount-approvals/Empty', 'listDiscountRequests', numbers => numbers.map(number => discountRequest(number))],
];
test.each(DECIDED)('in %s the first opens by itself again once all was decided', async (address, request, answerWith) => {
  const scene = await openScene(address, { held: [request] });
  const open = scene.locator('[data-row][aria-current]');
  async function show(...numbers: number[]) {
    await scene.evaluate(address => window.showScene(address), address);
    await expect.poll(async () => (await scene.calls(request)).length).toBeGreaterThan(0);
    for (const _ of await scene.calls(request)) await scene.answer(request, answerWith(numbers));
  }
  await show(1);
  await open.waitFor();
  await show();
  await scene.getByText(/^Nothing (is )?waiting for approval$/).waitFor();
  await show(2, 3);
  await open.waitFor();
});
