import { type Browser, type BrowserContextOptions, chromium, type Locator, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, inject } from 'vitest';

let browser: Browser;

beforeAll(async () => {
  browser = await chromium.connect(inject('browser'));
});
afterAll(() => browser.close());
afterEach(async () => {
  await Promise.all(browser.contexts().map(context => context.close()));
});

export type Kit = Page & {
  /** The part of the page that shows one component in its states. */
  specimen: (name: string) => Locator;
};

type OpenOptions = BrowserContextOptions & {
  query?: string;
  /** A clock that stands at this time until the test moves it. */
  clockAt?: string;
};

/** Opens a chapter of the kit's page in a window of its own. */
export async function openKit(chapter: string, { query = '', clockAt, ...options }: OpenOptions = {}): Promise<Kit> {
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, locale: 'en-US', ...options });
  const page = await context.newPage();
  page.setDefaultTimeout(5000);
  if (clockAt) await page.clock.install({ time: clockAt });
  await page.goto(`${inject('kitPage')}${query}#${chapter}`);
  return Object.assign(page, { specimen: (name: string) => page.getByRole('region', { name, exact: true }) });
}
