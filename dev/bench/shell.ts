// What the frame around the screens adds to opening one.
import type { Page } from 'playwright-core';
import { openBoth, pressKey } from './pages.ts';
import type { Row } from './row.ts';

/** What a press of Enter on each button costs, until the frame that follows it is drawn. */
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
      const { ours, floor, close } = await openBoth(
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
