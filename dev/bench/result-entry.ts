// Measures how fast the program responds to typing in a long table of results. After each key, it checks the values and keeps
// them for saving.
import type { Page } from 'playwright-core';
import { openBothPages, pressKey } from './pages.ts';
import type { Row } from './row.ts';

const TYPED = '104';

/** Types digits into a field in the middle of the table. Returns the average time from typing a digit to the next frame. */
async function typeValue(page: Page): Promise<number> {
  await page.getByLabel('R1-200 Glucose, fasting', { exact: true }).fill('');
  let sum = 0;
  for (const digit of TYPED) sum += await pressKey(page, digit);
  return sum / TYPED.length;
}

export const rows: Row[] = [
  {
    name: 'A digit typed in a run of 400 patients against one in a bare table of fields',
    aim: 1.5,
    async prepare() {
      const { ours, floor, close } = await openBothPages(
        'ui/page/scene.html#laboratory/run/Long',
        'ui/page/scene.html#laboratory/run/BareFields',
        page => page.getByRole('table').waitFor(),
      );
      return { ours: () => typeValue(ours), floor: () => typeValue(floor), close };
    },
  },
];
