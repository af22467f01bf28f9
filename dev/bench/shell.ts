// Measures how much longer a screen takes to open because of the menu and the header around it.
import type { Page } from 'playwright-core';
import { openBothPages, pressKey } from './pages.ts';
import type { Row } from './row.ts';

/** Returns the average time from pressing Enter on a button until the next frame is drawn. */
async function press(page: Page, names: string[]): Promise<number> {
  let sum = 0;
  for (const name of names) {
    await page.getByRole('button', { name, exact: true }).focus();
    sum += await pressKey(page, 'Enter');
  }
  return sum / names.length;
}

export const rows: Row[] = [
  {
    name: 'Opening a screen of 1000 cells from the rail against drawing them bare',
    async prepare() {
      const { ours, floor, close } = await openBothPages(
        'ui/page/scene.html#frame/shell/FullTables',
        'ui/page/scene.html#frame/shell/BareTable',
        page => page.getByRole('table').waitFor(),
      );
      return {
        ours: () => press(ours, ['Bench', 'Approve', 'Bench', 'Approve']),
        floor: () => press(floor, Array(4).fill('Draw again')),
        close,
      };
    },
  },
];
