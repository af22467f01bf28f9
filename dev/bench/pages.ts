// Helpers for benchmarks that compare a page of the application (`ours`) with the simplest page that does the same job (`floor`).
import type { Page } from 'playwright-core';
import { launchBrowser } from '../../packages/ui-kit/test/browser.ts';
import { servePages } from '../../packages/ui-kit/test/served-pages.ts';

interface Opened {
  ours: Page;
  floor: Page;
  close: () => Promise<void>;
}

/**
 * Opens two pages in one browser, to compare their speed. `floor` is the simplest possible version of the page `ours`. The
 * addresses look like "ui/page/scene.html#laboratory/run/Long".
 */
export async function openBothPages(ours: string, floor: string, isOpen: (page: Page) => Promise<unknown>): Promise<Opened> {
  const pages = await servePages();
  const browser = await launchBrowser();
  const open = async (address: string) => {
    const page = await browser.newPage({ viewport: { width: 1320, height: 800 } });
    await page.goto(pages.url + address);
    await isOpen(page);
    return page;
  };
  return {
    ours: await open(ours),
    floor: await open(floor),
    async close() {
      await browser.close();
      pages.close();
    },
  };
}

/** Presses a key, and returns the time until the next frame is drawn. The page measures this time itself. */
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
