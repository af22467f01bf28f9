// Measures whether a long list slows down typing. The same keys are pressed in a table with many rows and in one with few.
import type { Page } from 'playwright-core';
import { openBothPages, pressKey } from './pages.ts';
import type { Row } from './row.ts';

const MANY = 5000;
const FEW = 50;

/**
 * Returns the average time that the page needs for a key press. Some presses sort the table by a text column, and others type
 * into a field in a table row.
 */
async function pressKeys(page: Page): Promise<number> {
  const heading = page.getByRole('table', { name: 'Invoices' }).getByRole('columnheader', { name: 'Patient' });
  const times: number[] = [];
  await heading.getByRole('button').focus();
  for (const key of ['Enter', 'Enter']) times.push(await pressKey(page, key));
  await page.getByLabel('Patient', { exact: true }).focus();
  for (const key of 'asha') times.push(await pressKey(page, key));
  await heading.getByRole('button').focus();
  await pressKey(page, 'Enter');
  return times.reduce((sum, time) => sum + time, 0) / times.length;
}

export const rows: Row[] = [
  {
    name: `A key pressed in a table of ${MANY} rows against one of ${FEW}`,
    aim: 1.5,
    async prepare() {
      const { ours, floor, close } = await openBothPages(
        `ui-kit/page/?rows=${MANY}#tables`,
        `ui-kit/page/?rows=${FEW}#tables`,
        page => page.getByRole('button', { name: 'Note a patient' }).click(),
      );
      return { ours: () => pressKeys(ours), floor: () => pressKeys(floor), close };
    },
  },
];
