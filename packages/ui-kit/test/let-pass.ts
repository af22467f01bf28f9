import type { Page } from 'playwright-core';

/** The pages whose clock is simulated. */
export const withOwnClock = new WeakSet<Page>();

/** Lets time pass for the page. If its clock is simulated, the clock is set forward, so the automated test doesn't wait. */
export async function letPass(page: Page, ms: number): Promise<void> {
  if (!withOwnClock.has(page)) return page.waitForTimeout(ms);
  await page.clock.runFor(ms);
  await drawn(page);
}

/**
 * Waits until the latest changes are drawn and the page reacts to keys. This also works while an automated test has stopped the
 * page's clock.
 */
export const drawn = (page: Page) =>
  page.evaluate(async () => {
    const { port1, port2 } = new MessageChannel();
    for (let turn = 0; turn < 3; turn++) {
      await new Promise(resolve => {
        port1.addEventListener('message', resolve, { once: true });
        port1.start();
        port2.postMessage(null);
      });
    }
  });
