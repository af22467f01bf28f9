// A month's end with the lab's clients in the real window, against what the server and the counter make of it.
import { beforeAll, expect, it } from 'vitest';
import { type AtWork, ask, openAtWork } from './at-work.ts';

const CLIENT = 'Pampa Valley Hospital';

let work: AtWork;
let clientId: string;
beforeAll(async () => {
  work = await openAtWork('anjali', { withPastDays: true });
  const { clients } = await ask(work.page, 'getClientsSetup');
  clientId = clients.find(({ name }) => name === CLIENT)?.id ?? '';
});

const press = (name: string) => work.page.getByRole('button', { name, exact: true }).first().click();
const tab = (name: string) => work.page.getByRole('tab', { name }).click();
const inDialog = (name: string) => work.page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
const rupees = (text: string) => Number(text.replaceAll(/[₹,]/g, '')) * 100;

async function openClient() {
  await press('Finance');
  await press('Clients');
  await press(CLIENT);
}
async function openBilling(screen: string) {
  await press('Setup');
  await press('Billing');
  await press(screen);
}

/** What the client owes by each place that tells it. */
async function owed() {
  const { page } = work;
  const summary = page.getByRole('region', { name: 'Owes now' }).getByText('₹').first();
  const ledger = page.getByRole('row', { name: /Owed now/ }).getByText('₹');
  const { owedPaise } = await ask(page, 'clientDayBook', clientId, null, null);
  return [rupees(await summary.innerText()), rupees(await ledger.innerText()), owedPaise];
}

it('records a payment once, and every place tells the same balance', async () => {
  await openClient();
  const [before = 0, ...others] = await owed();
  expect(others).toEqual([before, before]);
  await press('Record payment');
  await work.page.getByRole('dialog').waitFor();
  await work.page.keyboard.type('1,000.50');
  await work.page.keyboard.press('Enter');
  await work.page.keyboard.press('Enter');
  const after = before - 100_050;
  await expect.poll(owed).toEqual([after, after, after]);
  // A second Enter that came late has opened an empty form anew.
  await work.page.keyboard.press('Escape');
  await work.page.getByRole('dialog').waitFor({ state: 'detached' });
});

it('issues a month’s statement that ends on the ledger’s balance, and issues it again for a reason', async () => {
  const { page } = work;
  await press('Previous month');
  const balance = await page
    .getByRole('row', { name: /Balance on/ })
    .getByText('₹')
    .innerText();
  const card = page.getByRole('region', { name: 'Statement card' });
  await press('Issue statement');
  await inDialog('Issue statement');
  await card.waitFor();
  expect(await page.getByRole('group', { name: 'Statement figures' }).innerText()).toContain(`Owed at the end\n${balance}`);
  await page.keyboard.press('Escape');
  await press('Issue statement');
  await inDialog('Issue again');
  await page.getByText('A statement was already issued for this month. Give the reason for issuing it again.').waitFor();
  await page.getByLabel('Reason for issuing again').fill('The first one was lost');
  await page.keyboard.press('Enter');
  await card.getByText('The first one was lost').waitFor();
  const issued = await ask(page, 'clientStatements', clientId);
  expect(new Set(issued.map(({ number }) => number)).size).toBe(2);
  await page.keyboard.press('Escape');
});

it('gives the client a rate that the counter charges after the next sync', async () => {
  const { page } = work;
  await tab('Rates');
  await page.getByLabel('Find a test or package').fill('fbs');
  await page.getByRole('option', { name: 'Glucose, fasting' }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Client’s rate' }).waitFor();
  await page.keyboard.type('41.5');
  await page.keyboard.press('Enter');
  await page.getByRole('cell', { name: '₹41.50' }).waitFor();
  await ask(page, 'syncNow');
  const [test] = await ask(page, 'findItems', 'fbs');
  const held = await ask(page, 'invoicingSetup');
  expect(held?.rates.find(rate => rate.clientId === clientId && rate.itemId === test?.itemId)?.rate).toEqual({
    kind: 'price',
    pricePaise: 4150,
  });
});

it('offers a new payment mode to clients and at the counter, and keeps a doctor’s new phone', async () => {
  const { page } = work;
  await openBilling('Charges and payment');
  await press('Add payment mode');
  await page.keyboard.type('Wallet');
  await page.getByLabel('Code', { exact: true }).fill('wal');
  await page.keyboard.press('Enter');
  await page.getByRole('cell', { name: 'WAL', exact: true }).waitFor();
  await ask(page, 'syncNow');
  const held = await ask(page, 'invoicingSetup');
  expect(held?.paymentModes).toContainEqual(expect.objectContaining({ code: 'WAL', name: 'Wallet' }));

  await openBilling('Doctors');
  await page.getByLabel('Phone', { exact: true }).fill('0484 555 0199');
  await press('Save');
  await page.getByRole('region', { name: 'Doctor card' }).getByText('0484 555 0199').waitFor();

  await openClient();
  await press('Record payment');
  await page.getByRole('combobox', { name: 'Mode' }).selectOption('Wallet');
  await page.keyboard.press('Escape');
});
