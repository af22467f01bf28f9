// A month's end with the lab's clients in the real window: what they owe, a payment, a statement and a rate, against the server.
import { beforeAll, expect, it } from 'vitest';
import { type AtWork, ask, openAtWork } from './at-work.ts';

const CLIENT = 'Pampa Valley Hospital';

let work: AtWork;
let clientId: string;
beforeAll(async () => {
  work = await openAtWork('anjali', { withPastDays: true });
  const { clients } = await ask(work.page, 'getClientsSetup');
  clientId = clients.find(({ name }) => name === CLIENT)?.id ?? '';
  await press('Finance');
  await press('Clients');
  await press(CLIENT);
});

const press = (name: string) => work.page.getByRole('button', { name, exact: true }).first().click();
const inDialog = (name: string) => work.page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
const owedNow = async () => (await ask(work.page, 'clientDayBook', clientId, null, null)).owedPaise;

it('looks', async () => {
  console.log(await owedNow(), await ask(work.page, 'clientStatements', clientId));
  await work.page.waitForTimeout(500);
  await work.page.screenshot({ path: 'dist/pictures/e2e1.png' });
  await press('Previous month');
  await work.page.waitForTimeout(500);
  await work.page.screenshot({ path: 'dist/pictures/e2e2.png' });
  void inDialog;
});
