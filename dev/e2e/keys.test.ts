// Lists and what they open, by the keyboard alone: no key that the window names may be dead.
import { beforeAll, expect, it } from 'vitest';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { type AtWork, openAtWork } from './at-work.ts';

let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('meera', { withPastDays: true });
});

const focused = () => work.page.locator(':focus').getAttribute('aria-label');
async function press(...keys: string[]) {
  for (const key of keys) await work.page.keyboard.press(key);
}

it('finds an invoice, and P takes its payment', async () => {
  const { page } = work;
  await page.getByRole('heading', { name: 'Home' }).waitFor();
  await press('Control+K');
  await page.keyboard.type('invoices');
  await press('Enter');
  const search = page.getByRole('searchbox', { name: 'Search invoices' });
  await search.fill('ammini');
  await page.getByRole('list', { name: 'Invoices' }).getByText('Due').first().waitFor();
  await press('Enter');
  await expect.poll(focused).toMatch(/^Money on invoice/);
  await press('p');
  await page.getByRole('dialog', { name: 'Take payment' }).waitFor();
  await press('Escape', 'Escape');
  expect(await focused()).toMatch(/Ammini/);
});

it('collects one sample after the other', async () => {
  const { page } = work;
  await press('Control+L');
  await page.getByRole('button', { name: 'Not you?' }).click();
  await page.getByRole('button', { name: 'Someone else' }).click();
  await page.getByLabel('Username').fill('jomon');
  await page.getByRole('textbox', { name: 'Password' }).fill(DEMO_PASSWORD);
  await press('Enter');
  await page.getByRole('region', { name: /^Collect samples/ }).waitFor();
  await press('Enter');
  await expect.poll(focused).toMatch(/^Collect samples/);
  await press('Escape', 'ArrowDown');
  const row = await focused();
  await press('Enter');
  await expect.poll(focused).toMatch(/^Collect samples/);
  await press('Escape');
  expect(await focused()).toBe(row);
  // The invoice is open already, and leads to its next step again.
  await press('Enter');
  await expect.poll(focused).toMatch(/^Collect (?!samples)/);
});
