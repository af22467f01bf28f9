// Tests the lab's catalog in the real window: the counter must sell and the bench must mark results by what is changed there.
import { beforeAll, expect, it } from 'vitest';
import { demoId } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask, openAtWork } from './at-work.ts';
import { type Desk, openDesk, staff } from './desk.ts';

let work: AtWork;
/** The lab's other computer, where patients are billed and their samples are collected. */
let desk: Desk;
beforeAll(async () => {
  work = await openAtWork('rekha');
  desk = await openDesk(work);
  return () => desk.close();
});

const button = (name: string | RegExp) => work.page.getByRole('button', { name, exact: true });

async function openTests() {
  await button('Setup').click();
  // The button's name also contains the number of waiting updates, once it is known.
  await button(/^Tests(, \d+)?$/)
    .first()
    .click();
  await work.page.getByRole('list', { name: 'Tests' }).waitFor();
}

const heldTest = async (shortCode: string) =>
  (await ask(work.page, 'listCatalogTests')).find(({ content }) => content.shortCode === shortCode);

it('sells a test from the master catalog at the lab’s price, and marks its results by the lab’s range', async () => {
  const { page } = work;
  await openTests();
  await button('Add test').click();
  await page.getByRole('searchbox', { name: 'Search the master catalog' }).fill('creatine');
  await button('Enable Creatine kinase, total').click();
  await page.getByRole('textbox', { name: 'Price (₹)' }).fill('350');
  await page.keyboard.press('Enter');
  await page.getByRole('region', { name: 'Test card' }).getByText('Creatine kinase, total').waitFor();

  // The rules of a master test don't mark any results until someone has verified them.
  await page.getByText('No active rules: results are not flagged until the rules are saved.').waitFor();
  await button('Edit CK rules').click();
  await page.getByRole('textbox', { name: 'Rule 2 high' }).fill('170');
  await button('Save rules').click();
  await page.getByText(/^CK rules saved for Creatine kinase, total\./).waitFor();

  await page.getByRole('tab', { name: 'Details' }).click();
  await page.getByRole('textbox', { name: 'Price (₹)' }).fill('360');
  await button('Save').click();
  await page.getByRole('group', { name: 'Save' }).getByText('Saved.').waitFor();
  const test = await heldTest('CK');
  expect(test).toMatchObject({ pricePaise: 36_000, masterVersion: 1 });
  expect(test?.content.parameters[0]?.rules.map(({ high, verified }) => [high, verified])).toEqual([
    [308, true],
    [170, true],
  ]);

  await desk.share();
  const meera = await desk.as(staff('meera'));
  expect((await desk.invoicing.findItems(meera, 'CK'))[0]).toMatchObject({ shortCode: 'CK', pricePaise: 36_000 });
  await desk.bill('Asha Pillai', { codes: ['CK'] });
  await desk.share();
  await button('Bench').click();
  await button('By run').click();
  await page.getByRole('list', { name: 'Runs' }).getByRole('button', { name: 'CK' }).click();
  const row = page.getByRole('table', { name: 'CK run' }).getByRole('rowgroup', { name: /Asha/ });
  // The value is normal by the master's limit of 192, but high by the lab's own limit of 170.
  await row.getByRole('textbox').first().fill('180');
  await page.keyboard.press('Enter');
  await row.getByText('High').waitFor();
});

it('takes only the chosen changes from a master update, and keeps the rest as the lab has it', async () => {
  const { page, server } = work;
  const masterTests = server.lab.company.masterTests.map(master => {
    const newest = master.versions.at(-1);
    if (master.id !== demoId('master-test', 'CK') || !newest) return master;
    return { ...master, versions: [...master.versions, { ...newest, name: 'CK, total', container: 'Red top, 4 mL' }] };
  });
  server.lab.change({ masterTests });
  await openTests();
  await button('Update waiting 1').click();
  await page.getByRole('list', { name: 'Tests' }).getByRole('button', { name: 'CK Creatine kinase, total' }).click();
  await button('Look at it').click();
  await page.getByRole('group', { name: 'Name', exact: true }).getByRole('radio', { name: 'Keep mine' }).check();
  await button('Confirm').click();
  await button('Update waiting 0').waitFor();
  const test = await heldTest('CK');
  expect(test).toMatchObject({ masterVersion: 2, overridden: expect.arrayContaining(['name']) });
  expect(test?.content).toMatchObject({ name: 'Creatine kinase, total', container: 'Red top, 4 mL' });
});
