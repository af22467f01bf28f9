// Tests how changes to the lab's catalog on one computer affect the counter and the bench on another computer.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, it } from 'vitest';
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { type AtWork, ask, lookUp, openAtWork, openBeside } from './at-work.ts';
import { standInForOutside } from './outside.ts';

/**
 * The same name picks the outlab in the form, finds its row and is searched for again at the
 * bench, so it must match the demo lab's spelling in all these places.
 */
const OUTLAB = 'Sahyadri Reference Laboratory';
const PATIENT = aPatient({ name: 'Asha Nambiar', phone: '98470 55555' });

const outside = standInForOutside();
/**
 * `office` changes the catalog and `counter` sells and enters results. The patient is registered
 * through the counter's page, because that is where the phone number is typed later.
 */
let office: AtWork;
let counter: AtWork;
beforeAll(async () => {
  office = await openAtWork('anjali', { env: outside.env });
  counter = await openBeside(office, 'anjali');
  await ask(counter.page, 'registerPatient', PATIENT);
});

async function open({ page }: AtWork, area: string, screen: string) {
  await page.getByRole('navigation', { name: 'Areas' }).getByRole('button', { name: area }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: screen, exact: true }).click();
}

/** Saves the price list as a file and changes a price in it, as a user would in a spreadsheet program. */
async function priceInFile(from: string, to: string) {
  const { page } = office;
  await page.getByRole('button', { name: 'Price list' }).click();
  await page.getByRole('menuitem', { name: 'Save as CSV' }).click();
  // The click returns before the file is written, so the folder is polled. It must be empty
  // beforehand: an older file would satisfy this wait and be edited instead.
  await expect.poll(() => readdirSync(outside.documents)).toHaveLength(1);
  const file = join(outside.documents, readdirSync(outside.documents)[0] ?? '');
  const read = () => readFileSync(file, 'utf8');
  // The file can exist before its text is complete. Without this wait, `replace` could find
  // nothing and write the list back without the new price.
  await expect.poll(read).toContain(from);
  writeFileSync(file, read().replace(from, to));
}

it('after the next sync, uses the new price, the new outlab and the new reference range of a test', async () => {
  const { page } = office;
  await page.getByRole('button', { name: 'Setup', exact: true }).click();
  await page.getByRole('navigation', { name: 'Sections' }).getByRole('button', { name: 'Tests' }).click();
  // The new price has one decimal on purpose: 85.5 must be read as 8550 paise, which the counter
  // later shows as ₹85.50.
  await priceInFile('FBS,"Glucose, fasting",Biochemistry,70.00,', 'FBS,"Glucose, fasting",Biochemistry,85.5,');
  await page.getByRole('button', { name: 'Price list' }).click();
  await page.getByRole('menuitem', { name: 'Import a list…' }).click();
  await page.getByRole('button', { name: 'Set 1 price' }).click();
  await page.getByText('1 price set.').waitFor();
  await lookUp(page);
  await page.getByRole('button', { name: 'Close' }).click();

  await page.getByRole('list', { name: 'Tests' }).getByRole('button', { name: /^FBS / }).click();
  await page.getByRole('button', { name: 'Edit GLUF rules' }).click();
  // The new limit must stay below the 95 that is entered at the bench, or the result would not be
  // marked "High".
  await page.getByRole('textbox', { name: 'Rule 2 high' }).fill('89');
  await page.getByRole('button', { name: 'Save rules' }).click();
  await page.getByText(/^GLUF rules saved/).waitFor();

  await page.getByRole('tab', { name: 'Where it runs' }).click();
  await page.getByRole('button', { name: '+ Add source' }).click();
  await page.getByRole('combobox', { name: 'Equipment or outlab' }).selectOption(OUTLAB);
  await page.getByRole('textbox', { name: 'Cost (₹)' }).fill('40');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: `Make ${OUTLAB} the default` }).click();
  await page.getByRole('table', { name: 'Sources' }).getByRole('row', { name: OUTLAB }).getByText('Default').waitFor();

  const there = counter.page;
  // One sync has to bring the price, the outlab and the range together. It comes before the
  // invoice is begun, so that the test is added at the new price.
  await ask(there, 'syncNow');
  await open(counter, 'Front desk', 'Invoices');
  await there.getByPlaceholder('Phone number or name, then Enter').fill(PATIENT.phone);
  await there.keyboard.press('Enter');
  // Typed keys go to whatever has the focus, so the field for tests must be there before the code
  // is typed.
  await there.getByPlaceholder('Code or name, then Enter').waitFor();
  await there.keyboard.type('FBS');
  await there.keyboard.press('Enter');
  await there.getByRole('group', { name: 'Tests total' }).getByText('₹85.50').waitFor();
  await there.keyboard.press('Control+Enter');

  // A locator is looked up anew at each use, so this one finds the patient first under "To
  // collect" and then under "Enter results".
  const row = there.getByRole('main').getByRole('list').getByRole('button', { name: PATIENT.name });
  await open(counter, 'Bench', 'To collect');
  await row.click();
  await there.keyboard.press('Enter');
  await there.getByText('1 test collected.').waitFor();
  await open(counter, 'Bench', 'Enter results');
  await row.click();
  await there.getByText(`FBS at ${OUTLAB}`).waitFor();
  // The button in the navigation has the same name, so the last match is taken.
  await there.getByRole('button', { name: 'Enter results' }).last().click();
  await there.getByText(`Runs on ${OUTLAB}`).waitFor();
  // The value was normal by the old limit of 99.
  await there.getByRole('textbox', { name: /Glucose/ }).fill('95');
  await there.keyboard.press('Enter');
  await there.getByText('High').waitFor();
});
