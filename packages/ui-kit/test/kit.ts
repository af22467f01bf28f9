import { type Browser, type BrowserContextOptions, chromium, type Locator, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, inject } from 'vitest';

// Without motion, since placeholders that pulse would keep every computer busy that runs these tests.
const USUAL = { viewport: { width: 1280, height: 800 }, locale: 'en-US', reducedMotion: 'reduce' } as const;

let browser: Browser;
let shared: Page;

beforeAll(async () => {
  browser = await chromium.connect(inject('browser'));
  shared = await openPage(USUAL);
  await shared.goto(`${inject('kitPage')}#none`);
});
afterAll(() => browser.close());
afterEach(async () => {
  const own = browser.contexts().filter(context => context !== shared.context());
  await Promise.all(own.map(context => context.close()));
});

async function openPage(options: BrowserContextOptions): Promise<Page> {
  const context = await browser.newContext(options);
  return context.newPage();
}

export type Kit = Page & {
  /** The part of the page that shows one component in its states. */
  specimen: (name: string) => Locator;
};

type OpenOptions = BrowserContextOptions & {
  /** The page of the server, when it is not the kit's own. */
  path?: string;
  /** A clock that stands at this time until the test moves it. */
  clockAt?: string;
};

/** Opens a chapter of the kit's page: drawn afresh in the window that tests share, or with options in a window of its own. */
export async function openKit(chapter: string, options?: OpenOptions): Promise<Kit> {
  const page = options ? await openOwn(chapter, options) : await drawAfresh(chapter);
  return Object.assign(page, { specimen: (name: string) => page.getByRole('region', { name, exact: true }) });
}

async function openOwn(chapter: string, { path = '', clockAt, ...options }: OpenOptions): Promise<Page> {
  const page = await openPage({ ...USUAL, ...options });
  if (clockAt) await page.clock.install({ time: clockAt });
  await page.goto(`${inject('kitPage')}${path}#${chapter}`);
  // A minute on, since a clock can't stop at a time that has passed while the page opened.
  if (clockAt) await page.clock.pauseAt(Date.parse(clockAt) + 60_000);
  return page;
}

async function drawAfresh(chapter: string): Promise<Page> {
  await shared.mouse.move(0, 0);
  await showChapter(shared, chapter);
  return shared;
}

/** Draws a chapter from its beginning, also when it is the one that shows. */
export async function showChapter(page: Page, chapter: string): Promise<void> {
  await page.evaluate(async id => {
    const drawn = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
    for (const hash of ['none', id]) {
      window.location.hash = hash;
      await drawn();
    }
  }, chapter);
  await page.getByRole('main').waitFor();
}

/** Leaves a word half composed in the focused box, as an input method does while it offers its choices. */
export async function compose(page: Page, text: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await session.detach();
}
