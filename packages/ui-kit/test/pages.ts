// The windows in which a test looks at the served pages.
import type { Browser, BrowserContextOptions, Keyboard, Page } from 'playwright-core';
import { inject, onTestFinished } from 'vitest';
import { findProgram } from '../../../src/shell/programs.ts';
import { UNSEEN_MS } from '../src/presses/missed.ts';
import { launchBrowser } from './browser.ts';

// Without motion, since placeholders that pulse would keep every computer busy that runs these tests.
const USUAL = { viewport: { width: 1280, height: 800 }, locale: 'en-US', reducedMotion: 'reduce' } as const;

/** The same browser without the window around its pages does a quarter less; not every computer has it. */
const WITHOUT_WINDOW = 'chromium-headless-shell';

const FLAGS = [
  // No page lives long enough to get back what it costs to optimise its code.
  '--js-flags=--no-maglev --no-opt',
  // Without a window, letters would be set on whole pixels, wider than people see them.
  '--font-render-hinting=none',
];

export type PageOptions = BrowserContextOptions & {
  /** A clock that stands at this time until the test moves it. */
  clockAt?: string;
};

/** Tests open their pages in the same windows one after the other: a new one takes far longer. A stopped clock stays in its window. */
const free = { usual: [] as Page[], withClock: [] as Page[] };
let browser: Promise<Browser> | undefined;
let opened = 0;

/** Opens a page in a window that nothing else uses until the test ends. */
export async function openPage(address: string, { clockAt, viewport, ...others }: PageOptions = {}): Promise<Page> {
  const sameKind = free[clockAt ? 'withClock' : 'usual'];
  const isShared = Object.keys(others).length === 0;
  const page = (isShared && sameKind.pop()) || (await openWindow(others));
  onTestFinished(async ({ task }) => {
    // What a failed test left under way would go on in the next one.
    if (!isShared || task.result?.state === 'fail') return page.context().close();
    await wipe(page);
    sameKind.push(page);
  });
  if (viewport) await page.setViewportSize(viewport);
  if (clockAt) await stopClock(page, clockAt);
  const url = new URL(address, inject('pages'));
  // An address that differs only behind its "#" would leave the last test's page where it is.
  url.searchParams.set('opened', String(opened++));
  const forgetting = await page.addInitScript(forgetAll);
  await page.goto(url.href);
  await forgetting.dispose();
  return page;
}

/** Before the page's own scripts run, and after the window's last page could write anything. */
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
  return page;
}

/** One for each worker, since a single one would hold them all up. */
function launchOwn(): Promise<Browser> {
  // A worker ends without a word, and its browser would leave its profile behind.
  for (const name of ['TMPDIR', 'TEMP', 'TMP']) process.env[name] = inject('scratch');
  return launchBrowser(FLAGS, findProgram([process.env.ORVANE_BROWSER ?? WITHOUT_WINDOW]));
}

const stopped = new WeakSet<Page>();

/** Before the page loads, so that it never sees the time jump. A clock can't stop at a time that has passed. */
async function stopClock(page: Page, time: string) {
  stopped.add(page);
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

/** Leaves the window as a new one: no key held, no size, look or answer of its own. What it kept goes as the next page opens. */
async function wipe(page: Page) {
  await page.unrouteAll();
  // The next test sets the clock before its page opens, which would run all that waits in this one.
  if (stopped.has(page)) await page.goto(`${inject('pages')}empty.html`);
  const keys = held.get(page.keyboard);
  for (const key of keys ?? []) await page.keyboard.up(key);
  keys?.clear();
  await page.mouse.up();
  await page.mouse.move(0, 0);
  await page.setViewportSize(USUAL.viewport);
  await page.emulateMedia({ colorScheme: 'light', reducedMotion: USUAL.reducedMotion });
}

/** For checks that pass over what can't be seen: from now on the browser colours the page. */
export const showPage = (page: Page) => page.locator('#unseen').evaluate(style => style.remove());

/** Waits as people do who see what has come up, before the same key or place is pressed for it. */
export async function lookUp(page: Page): Promise<void> {
  const ms = UNSEEN_MS + 100;
  await (stopped.has(page) ? page.clock.runFor(ms) : page.waitForTimeout(ms));
}

/** Waits until what follows is drawn and listens to keys; a clock that the test holds still does not hold this up. */
export const drawn = (page: Page) =>
  page.evaluate(async () => {
    const { port1, port2 } = new MessageChannel();
    for (let turn = 0; turn < 3; turn++) {
      await new Promise(resolve => {
        port1.onmessage = resolve;
        port2.postMessage(null);
      });
    }
  });
