// Lets automated tests open pages in a browser: the demo page of the UI components, and the application's screens with made-up
// data.
import type { Browser, BrowserContextOptions, Keyboard, Page } from 'playwright-core';
import { inject, onTestFinished } from 'vitest';
import { findProgram } from '../../../src/shell/programs.ts';
import { REACTS_MS, UNSEEN_MS } from '../src/presses/notice.ts';
import { launchBrowser } from './browser.ts';
import { drawn, letPass, withOwnClock } from './let-pass.ts';

export { drawn };

// Animations are turned off, since pulsing placeholders would slow down every computer that runs these tests.
const USUAL = { viewport: { width: 1280, height: 800 }, locale: 'en-US', reducedMotion: 'reduce' } as const;

/** A version of the browser without visible windows. It needs a quarter less processor time, but not every computer has it. */
const WITHOUT_WINDOW = 'chromium-headless-shell';

const FLAGS = [
  // Turns off code optimisation. It takes more time than it saves, because automated tests open each page only briefly.
  '--js-flags=--no-maglev --no-opt',
  // Without this, a headless browser would place letters on whole pixels, and texts would be wider than users see them.
  '--font-render-hinting=none',
];

export type PageOptions = BrowserContextOptions & {
  /** Stops the page's clock at this time, until the automated test sets the clock forward. */
  clockAt?: string;
};

/**
 * Browser windows that no automated test uses at the moment. Tests share them, since opening a new window takes much longer.
 * Windows whose clock is simulated are listed apart, because this can't be undone.
 */
const free = { usual: [] as Page[], withClock: [] as Page[] };
let browser: Promise<Browser> | undefined;
let opened = 0;

/** Opens a page in a window that no other test uses until this test ends. */
export async function openPage(address: string, { clockAt, viewport, ...others }: PageOptions = {}): Promise<Page> {
  const sameKind = free[clockAt ? 'withClock' : 'usual'];
  const isShared = Object.keys(others).length === 0;
  const page = (isShared && sameKind.pop()) || (await openWindow(others));
  onTestFinished(async ({ task }) => {
    // The next automated test can reuse the window, unless it was opened with special options, such as a time zone. After a
    // failed test, the window is closed too, because unfinished work could disturb the next test.
    if (!isShared || task.result?.state === 'fail') return page.context().close();
    await wipe(page);
    sameKind.push(page);
  });
  if (viewport) await page.setViewportSize(viewport);
  if (clockAt) await stopClock(page, clockAt);
  const url = new URL(address, inject('pages'));
  // If an address differs only after "#", the browser doesn't load the page again. So each address gets a unique number.
  url.searchParams.set('opened', String(opened++));
  const forgetting = await page.addInitScript(forgetAll);
  await page.goto(url.href);
  await forgetting.dispose();
  return page;
}

/**
 * Deletes what earlier pages have stored. This runs when the new page opens, because the previous page could still store data
 * until then.
 */
function forgetAll() {
  localStorage.clear();
  sessionStorage.clear();
  window.name = '';
}

async function openWindow(options: BrowserContextOptions): Promise<Page> {
  browser ??= launchOwn();
  const context = await (await browser).newContext({ ...USUAL, ...options });
  const page = await context.newPage();
  noteHeldKeys(page.keyboard);
  lookBeforeEscape(page);
  return page;
}

/** Starts the browser of this test worker. Each worker has its own, since a shared browser would slow them all down. */
function launchOwn(): Promise<Browser> {
  // The test runner's worker process ends without closing its browser. So the browser's files go to a folder that is deleted
  // after the tests.
  for (const name of ['TMPDIR', 'TEMP', 'TMP']) process.env[name] = inject('scratch');
  return launchBrowser(FLAGS, findProgram([process.env.ORVANE_BROWSER ?? WITHOUT_WINDOW]));
}

/**
 * Stops the page's clock at `time`. Playwright can only stop a clock at a future time, so the clock starts a minute earlier. The
 * page loads afterwards, so it never sees the time jump.
 */
async function stopClock(page: Page, time: string) {
  withOwnClock.add(page);
  await page.clock.install({ time: Date.parse(time) - 60_000 });
  await page.clock.pauseAt(time);
}

const held = new WeakMap<Keyboard, Set<string>>();

function noteHeldKeys(keyboard: Keyboard) {
  const keys = new Set<string>();
  held.set(keyboard, keys);
  const down = keyboard.down.bind(keyboard);
  keyboard.down = key => {
    keys.add(key);
    return down(key);
  };
}

/**
 * Esc closes the notice about ignored keys, but only once users can have seen it. This function makes `keyboard.press` wait until
 * then, as users do. `keyboard.down` still doesn't wait.
 */
function lookBeforeEscape(page: Page) {
  const { keyboard } = page;
  const press = keyboard.press.bind(keyboard);
  keyboard.press = async (key, options) => {
    const isNoticeShown = () => page.evaluate(() => document.querySelector('[role=alert]:popover-open') !== null);
    if (key === 'Escape' && (await isNoticeShown())) await letPass(page, REACTS_MS + 50);
    await press(key, options);
  };
}

/** Resets a window for the next test: pressed keys, mouse, size and theme. Stored data is deleted when the next page opens. */
async function wipe(page: Page) {
  await page.unrouteAll();
  // The next automated test sets the page's simulated clock to another time, which would run all timers of the current page. So an
  // empty page is opened first.
  if (withOwnClock.has(page)) await page.goto(`${inject('pages')}empty.html`);
  const keys = held.get(page.keyboard);
  for (const key of keys ?? []) await page.keyboard.up(key);
  keys?.clear();
  await page.mouse.up();
  await page.mouse.move(0, 0);
  await page.setViewportSize(USUAL.viewport);
  await page.emulateMedia({ colorScheme: 'light', reducedMotion: USUAL.reducedMotion });
}

/** Makes the page visible, for checks that ignore invisible elements. */
export const showPage = (page: Page) => page.locator('#unseen').evaluate(style => style.remove());

/**
 * Waits until the page accepts keys and clicks. Just after a change they may be ignored, because they could be meant for the old
 * screen.
 */
export const lookUp = (page: Page): Promise<void> => letPass(page, UNSEEN_MS + 100);
