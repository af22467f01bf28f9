// Tests the lab's packages, equipment and outlabs in the real window, and checks that the lab's server has the same data.
import { beforeAll, expect, it } from 'vitest';
import { type AtWork, ask, openAtWork } from './at-work.ts';

/**
 * Both tests use this one window and lab, so what one test creates is still there for the next.
 */
let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('anjali');
});

const button = (name: string | RegExp) => work.page.getByRole('button', { name, exact: true });

/**
 * Every screen used here is in the section "Tests". Starting from Setup makes a test independent
 * of the screen on which the last one ended.
 */
async function openSetup(entry: string) {
  const { page } = work;
  await button('Setup').click();
  await page.getByRole('navigation', { name: 'Sections' }).getByRole('button', { name: 'Tests' }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: entry, exact: true }).click();
}

/**
 * Asks for the catalog at each call, so a second call sees changes made since the first. It throws
 * if the code is missing, which names the cause better than a failure on `undefined` later.
 */
const heldTest = async (shortCode: string) => {
  const test = (await ask(work.page, 'listCatalogTests')).find(({ content }) => content.shortCode === shortCode);
  if (!test) throw new Error(`The demo lab has no ${shortCode}`);
  return test;
};

it('creates a package, and deactivates and activates it', async () => {
  const { page } = work;
  await openSetup('Packages');
  await button('New package').click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Monsoon fever');
  await page.getByRole('textbox', { name: 'Short code' }).fill('MONSOON');
  await page.getByRole('textbox', { name: 'Price (₹)' }).fill('600');
  // One entry with two short codes adds both tests, which is why the package holds two test ids
  // below.
  await page.getByRole('combobox', { name: 'Add a test' }).fill('cbc crp');
  await page.keyboard.press('Enter');
  await button('Save').click();
  await button('Deactivate').click();
  await page.getByText('Package deactivated.').waitFor();
  const held = async () => (await ask(page, 'listPackages')).find(({ shortCode }) => shortCode === 'MONSOON');
  // Prices are held in paise: ₹600 becomes 600 × 100 = 60,000.
  expect(await held()).toMatchObject({ pricePaise: 60_000, active: false, testIds: { length: 2 } });
  await button('Undo').click();
  await button('Deactivate').waitFor();
  // The button may change before the held package does, so the state is polled instead of read
  // once.
  await expect.poll(held).toMatchObject({ pricePaise: 60_000, active: true });
});

it('runs a test on a new machine, and then at an outlab that is created on the way', async () => {
  const { page } = work;
  await openSetup('Equipment');
  await button('New equipment').click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Cell counter 2');
  await button('Save').click();
  await page.getByRole('region', { name: 'Equipment card' }).getByText('Cell counter 2').waitFor();
  await button('+ Add a test here').click();
  const { id, content } = await heldTest('CBC');
  await page.getByRole('combobox', { name: 'Test', exact: true }).selectOption(id);
  await page.getByRole('textbox', { name: 'Cost here (₹, optional)' }).fill('95.50');
  await button('Add test').click();
  await page.getByText(`${content.name} runs on Cell counter 2 from now on.`).waitFor();

  // Playwright refuses to click if a locator matches several elements, so this also proves that
  // the new machine has exactly one test.
  await page.getByRole('list', { name: 'Tests on Cell counter 2' }).getByRole('button').click();
  await button('Open test').click();
  await button('+ Add source').click();
  // This choice opens a dialog for the new outlab. It must be gone before the cost is filled in on
  // the screen behind it.
  await page.getByRole('combobox', { name: 'Equipment or outlab' }).selectOption('New outlab…');
  await page.getByRole('dialog').getByRole('textbox', { name: 'Name' }).fill('Anchor Labs');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  const cost = page.getByRole('textbox', { name: 'Cost (₹)' });
  await cost.fill('150');
  await cost.press('Enter');
  await button('Make Anchor Labs the default').click();
  await page.getByRole('table', { name: 'Sources' }).getByRole('row', { name: 'Anchor Labs' }).getByText('Default').waitFor();
  const lines = await ask(page, 'testSourceRates', id);
  const moved = lines.find(({ sourceName }) => sourceName === 'Anchor Labs');
  // ₹150 is held as 15,000 paise. This check also fails if no line was found, so `moved` is
  // defined in the next one, which compares the default of a freshly loaded test.
  expect(moved).toMatchObject({ costPaise: 15_000, sourceKind: 'outlab' });
  expect((await heldTest('CBC')).defaultSourceId).toBe(moved?.sourceId);

  await openSetup('Outlab rates');
  await page
    .getByRole('list', { name: 'Outlab tests' })
    .getByRole('button', { name: `CBC ${content.name}` })
    .click();
  await page.getByRole('list', { name: 'Profit at each outlab' }).getByText('Anchor Labs').waitFor();
});
