import type { Page } from 'playwright-core';

/** The pages whose clock is simulated. */
export const withOwnClock = new WeakSet<Page>();

/** Lets time pass for the page. If its clock is simulated, the clock is set forward, so the automated test doesn't wait. */
export const letPass = (page: Page, ms: number): Promise<void> =>
  withOwnClock.has(page) ? page.clock.runFor(ms) : page.waitForTimeout(ms);
