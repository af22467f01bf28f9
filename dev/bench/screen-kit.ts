// Whether a long list keeps the keyboard waiting: the same keys in a table of many rows and in one of few.
import { chromium, type Page } from 'playwright-core';
import { startPages } from '../../packages/ui-kit/test/browser.ts';
import type { Row } from './row.ts';

const MANY = 5000;
const FEW = 50;

/** What each key costs, over a text sort both ways and typing in a row. */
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

/** The page measures each key itself, until the frame that follows it is drawn. */
export async function pressKey(page: Page, key: string): Promise<number> {
  await page.evaluate(() => performance.clearMeasures());
  await page.keyboard.press(key);
  return page.evaluate(async () => {
    for (;;) {
      const measured = performance.getEntriesByName('key to frame')[0];
      if (measured) return measured.duration;
      await new Promise(resolve => setTimeout(resolve, 1));
    }
  });
}

export const rows: Row[] = [
  {
    name: `A key pressed in a table of ${MANY} rows against one of ${FEW}`,
    aim: 1.5,
    async prepare() {
      const served = await startPages();
      const browser = await chromium.connect(served.browser);
      const open = async (count: number) => {
        const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
        await page.goto(`${served.pages}ui-kit/page/?rows=${count}#tables`);
        await page.getByRole('button', { name: 'Note a patient' }).click();
        return page;
      };
      const [many, few] = [await open(MANY), await open(FEW)];
      return {
        ours: () => pressKeys(many),
        floor: () => pressKeys(few),
        close: async () => {
          await browser.close();
          await served.close();
        },
      };
    },
  },
];
