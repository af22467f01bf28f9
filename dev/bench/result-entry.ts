// What a run adds to typing: its values are judged and kept for saving with each key.
import { chromium, type Page } from 'playwright-core';
import { startPages } from '../../packages/ui-kit/test/browser.ts';
import type { Row } from './row.ts';
import { pressKey } from './screen-kit.ts';

const TYPED = '104';

/** What a digit costs until the next frame, in the middle of the rows. */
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
      const served = await startPages();
      const browser = await chromium.connect(served.browser);
      const open = async (scene: string) => {
        const page = await browser.newPage({ viewport: { width: 1320, height: 800 } });
        await page.goto(`${served.pages}ui/page/scene.html#laboratory/run/${scene}`);
        await page.getByRole('table').waitFor();
        return page;
      };
      const [run, bare] = [await open('Long'), await open('BareFields')];
      return {
        ours: () => typeValue(run),
        floor: () => typeValue(bare),
        close: async () => {
          await browser.close();
          await served.close();
        },
      };
    },
  },
];
