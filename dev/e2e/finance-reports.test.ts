// Compares a month's finance reports in the real window with the saved spreadsheets and the collection statement.
import { readFileSync } from 'node:fs';
import { beforeAll, expect, it } from 'vitest';
import { readXlsx } from '../../src/main/files/read-xlsx.ts';
import { type AtWork, openAtWork } from './at-work.ts';
import { saveReport, standInForOutside } from './outside.ts';

/**
 * Opens the finance reports of the previous month once, and all tests share this window and month.
 * Each test chooses its own report, so none depends on the report that another left open.
 * `figuresIn` turns cells of the screen and of the spreadsheet into plain numbers, since the two
 * may format the same amount differently. `outside` receives the saved and the printed files.
 */
const outside = standInForOutside();
let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('suresh', { withPastDays: true, env: outside.env });
  await press('Finance');
  await press('Reports');
  await press('Previous month');
});

/**
 * Without `exact`, Playwright would also accept buttons whose names merely contain this one.
 */
const press = (name: string) => work.page.getByRole('button', { name, exact: true }).click();
const choose = (report: string) =>
  work.page.getByRole('navigation', { name: 'Reports' }).getByRole('button', { name: report }).click();

/** The counts and amounts in a row, without their signs. A dash counts as 0, and so do percentages. */
const figuresIn = (cells: readonly string[]) =>
  cells.map(cell => (cell.endsWith('%') ? 0 : Number(/\d[\d,.]*/.exec(cell)?.[0].replaceAll(',', '') ?? 0)));

/** The last row of the saved spreadsheet. */
async function savedTotals(): Promise<string[]> {
  const rows = await readXlsx(await saveReport(work.page, outside, 'Spreadsheet'));
  return rows.at(-1) ?? [];
}

it.each([
  ['Collection by day', 'Collection statement', null],
  ['Sales by department', 'Sales', 'By department'],
  ['Doctor', 'Sales', 'By doctor'],
  ['Sales', 'Sales', 'By channel'],
  ['Outlab costs', 'Outlab costs', null],
  ['Clients owed by age', 'Clients owed by age', null],
  ['Discounts by who allowed them', 'Discounts and refunds', null],
])('saves the same totals of the table "%s" as the screen shows', async (table, report, view) => {
  const { page } = work;
  await choose(report);
  if (view) await page.getByRole('tab', { name: view }).click();
  // The screen has its totals in the first row, the spreadsheet in the last.
  const totals = page.getByRole('table', { name: table, exact: true }).locator('tbody tr').first();
  // Columns that are hidden in a narrow window are compared too.
  await totals.getByText('₹').first().waitFor({ state: 'attached' });
  // The first cell is left out on both sides, as it isn't one of the compared figures.
  const shown = figuresIn(await totals.locator('td').allTextContents()).slice(1);
  const saved = figuresIn(await savedTotals()).slice(1);
  // Two rows of zeros would be equal too and prove nothing.
  expect(saved.some(figure => figure > 0)).toBe(true);
  // The screen may have further columns at the end, which are not compared.
  expect(shown.slice(0, saved.length)).toEqual(saved);
});

it('shows the same sales in the sales report and the collection statement, and prints them', async () => {
  const { page } = work;
  await choose('Collection statement');
  await page.getByRole('table', { name: 'Collection by day' }).getByText('₹').first().waitFor();
  const billed = await page.getByRole('group', { name: 'Billed' }).getByText('₹').first().innerText();
  await choose('Sales');
  // Finds the amount exactly as the statement wrote it, so a difference of one paisa makes this
  // wait fail.
  await page.getByRole('group', { name: 'Sales figures' }).getByText(billed, { exact: true }).first().waitFor();
  await press('Print');
  await page.getByText('Opened in the computer’s PDF viewer. Print it from there.').waitFor();
  const [printed = ''] = outside.opened();
  // Every PDF begins with these five characters.
  expect(readFileSync(printed).subarray(0, 5).toString()).toBe('%PDF-');
});
