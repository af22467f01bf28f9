import type { Browser } from './browser.ts';
import { Session } from './connection.ts';
import type { MainWindow, WindowRequest, WindowSettings } from './desktop.ts';
import { lockDownWebContents } from './lock-down.ts';
import { PAGE_URL } from './page-files.ts';
import { connectPageRequests } from './page-requests.ts';

/** Turns the browser's first, still empty page into the application's window. */
export async function openMainWindow(
  browser: Browser,
  settings: WindowSettings,
  answer: (request: WindowRequest) => Promise<unknown>,
  devTools: boolean,
): Promise<MainWindow> {
  const targetId = browser.firstPage;
  const { sessionId } = await browser.session.send('Target.attachToTarget', { targetId, flatten: true });
  const page = new Session(browser.connection, sessionId);

  const window = new BrowserWindow(browser, page);
  lockDownWebContents(browser, page, settings.pageFolder, devTools);
  await Promise.all([
    browser.session.send('Target.setDiscoverTargets', { discover: true }),
    page.send('Page.enable'),
    page.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
    connectPageRequests(page, targetId, settings.bridgeScript, ({ channel, payload, isMainFrame }) =>
      answer({ channel, payload, sender: { window, isMainFrame } }),
    ),
  ]);
  await page.send('Page.navigate', { url: PAGE_URL });
  return window;
}

class BrowserWindow implements MainWindow {
  readonly #browser: Browser;
  readonly #page: Session;
  readonly #loadedHooks: (() => void)[] = [];
  #isLoaded = false;

  constructor(browser: Browser, page: Session) {
    this.#browser = browser;
    this.#page = page;
    // The empty page that the window began with tells of its loading as well.
    let isOwn = false;
    page.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) isOwn = frame.url === PAGE_URL;
    });
    page.on('Page.loadEventFired', () => {
      if (isOwn) this.#onLoad();
    });
    // On some systems the browser outlives its last window.
    browser.session.on('Target.targetDestroyed', ({ targetId }) => {
      if (targetId === browser.firstPage) browser.session.post('Browser.close');
    });
  }

  #onLoad(): void {
    // Without this, "back" would lead to the empty page.
    this.#page.post('Page.resetNavigationHistory');
    this.#isLoaded = true;
    for (const hook of this.#loadedHooks) hook();
  }

  bringToFront(): void {
    this.#restore().catch(() => {}); // closed meanwhile
    this.#page.post('Page.bringToFront');
  }

  async #restore(): Promise<void> {
    const { session } = this.#browser;
    const { windowId, bounds } = await session.send('Browser.getWindowForTarget', { targetId: this.#browser.firstPage });
    if (bounds.windowState !== 'minimized') return;
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
  }

  reload(): void {
    this.#page.post('Page.reload', { ignoreCache: true });
  }

  onLoaded(hook: () => void): void {
    this.#loadedHooks.push(hook);
    if (this.#isLoaded) hook();
  }

  onClosed(hook: () => void): void {
    this.#browser.ended.then(hook);
  }
}
