// What the frame around the screens adds to opening one.
import { chromium, type Page } from 'playwright-core';
import { startPages } from '../../packages/ui-kit/test/browser.ts';
import type { Row } from './row.ts';
import { pressKey } from './screen-kit.ts';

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
      const served = await startPages();
      const browser = await chromium.connect(served.browser);
      const open = async (scene: string) => {
        const page = await browser.newPage({ viewport: { width: 1320, height: 800 } });
        await page.goto(`${served.pages}ui/page/scene.html#access/shell/${scene}`);
        await page.getByRole('table').waitFor();
        return page;
      };
      const [shell, bare] = [await open('FullTables'), await open('BareTable')];
      return {
        ours: () => press(shell, ['Bench', 'Approve', 'Bench', 'Approve']),
        floor: () => press(bare, Array(4).fill('Draw again')),
        close: async () => {
          await browser.close();
          await served.close();
        },
      };
    },
  },
];
