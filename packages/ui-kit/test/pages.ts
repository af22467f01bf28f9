// The windows in which a test file looks at the served pages.
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, inject } from 'vitest';

// Without motion, since placeholders that pulse would keep every computer busy that runs these tests.
const USUAL = { viewport: { width: 1280, height: 800 }, locale: 'en-US', reducedMotion: 'reduce' } as const;

let browser: Browser;
const opened: Page[] = [];

beforeAll(async () => {
  browser = await chromium.connect(inject('browser'));
});
afterAll(() => browser.close());
afterEach(async () => {
  await Promise.all(opened.splice(0).map(page => page.context().close()));
});

export type PageOptions = BrowserContextOptions & {
  /** A clock that stands at this time until the test moves it. */
  clockAt?: string;
};

/** A window of its own, which stays open for the whole file. */
export async function openForAll(address: string, { clockAt, ...options }: PageOptions = {}): Promise<Page> {
  const context = await browser.newContext({ ...USUAL, ...options });
  const page = await context.newPage();
  if (clockAt) await page.clock.install({ time: clockAt });
  await page.goto(inject('pages') + address);
  // A minute on, since a clock can't stop at a time that has passed while the page opened.
  if (clockAt) await page.clock.pauseAt(Date.parse(clockAt) + 60_000);
  return page;
}

/** A window of its own for one test. */
export async function openPage(address: string, options?: PageOptions): Promise<Page> {
  const page = await openForAll(address, options);
  opened.push(page);
  return page;
}
