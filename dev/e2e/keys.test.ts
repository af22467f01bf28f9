// Tests lists and their records with the keyboard alone. Every key that the window shows must work.
import { beforeAll, expect, it } from 'vitest';
import { type AtWork, logIn, logOut, lookUp, openAtWork } from './at-work.ts';

/**
 * The tests run in order in this one window, and each starts from the page, focus and user that
 * the one before left behind.
 */
let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('meera', { withPastDays: true });
});

/**
 * Gives the label of whichever element has the focus, or null if that element has no label.
 */
const focused = () => work.page.locator(':focus').getAttribute('aria-label');
async function press(...keys: string[]) {
  for (const key of keys) await work.page.keyboard.press(key);
}

it('ignores the text typed after Ctrl+N on a page that has nothing to add', async () => {
  const { page } = work;
  await page.getByRole('heading', { name: 'Home' }).first().waitFor();
  // The letter follows at once, with no wait between, as when someone types ahead of the window.
  await press('Control+N', 'a');
  await page.getByText('Your last keys or clicks may not have been used.').waitFor();
  await lookUp(page);
  await press('Escape');
});

it('finds an invoice, and takes its payment with the key P', async () => {
  const { page } = work;
  await page.getByRole('heading', { name: 'Home' }).first().waitFor();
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
  await press('Escape');
  await lookUp(page);
  await press('Escape');
  // Closing the record puts the focus back on the row of the invoice that was found, not in the
  // search box.
  expect(await focused()).toMatch(/Ammini/);
});

it('returns to the counter as it was left', async () => {
  const { page } = work;
  const go = async (words: string, heading: string) => {
    await press('Control+K');
    await page.keyboard.type(words);
    await press('Enter');
    // The button exists all along, so its aria-current mark is what shows that the page has really
    // changed.
    await page.getByRole('button', { name: heading }).and(page.locator('[aria-current]')).first().waitFor();
  };
  await press('Control+N');
  await expect.poll(focused).toBe('Find or add a patient');
  await go('patients', 'Patients');
  await go('invoices', 'Invoices');
  // Nothing is pressed after the page opens, so the focus shows that the counter kept its place
  // while Patients was open.
  await expect.poll(focused).toBe('Find or add a patient');
});

it('collects one sample after another', async () => {
  const { page } = work;
  await logOut(page, 'Meera Chirakkal');
  await logIn(page, 'jomon');
  await page.getByRole('region', { name: /^Collect samples/ }).waitFor();
  await lookUp(page);
  await press('Enter');
  await expect.poll(focused).toMatch(/^Collect samples/);
  // Escape goes back to the list and the arrow moves to the next row, whose label is kept to
  // compare with later.
  await press('Escape', 'ArrowDown');
  const row = await focused();
  await press('Enter');
  await expect.poll(focused).toMatch(/^Collect samples/);
  await press('Escape');
  expect(await focused()).toBe(row);
  // The invoice is already open, and Enter leads to its next step again.
  await press('Enter');
  // The label must begin with "Collect" but not with "Collect samples", so the focus of the
  // earlier step would not pass.
  await expect.poll(focused).toMatch(/^Collect (?!samples)/);
});
