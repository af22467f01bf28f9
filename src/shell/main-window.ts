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
  const { targetInfos } = await browser.session.send('Target.getTargets');
  const targetId = targetInfos.find(target => target.type === 'page')?.targetId;
  if (!targetId) throw new Error('The browser opened no window');
  const { sessionId } = await browser.session.send('Target.attachToTarget', { targetId, flatten: true });
  const page = new Session(browser.connection, sessionId);

  const window = new BrowserWindow(browser, page, targetId);
  lockDownWebContents(browser, page, targetId, settings.pageFolder, devTools);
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
  readonly #targetId: string;
  readonly #loadedHooks: (() => void)[] = [];
  #isLoaded = false;

  constructor(browser: Browser, page: Session, targetId: string) {
    this.#browser = browser;
    this.#page = page;
    this.#targetId = targetId;
    page.on('Page.loadEventFired', () => {
      // Without this, "back" would lead to the empty page that the window began with.
      page.post('Page.resetNavigationHistory');
      this.#isLoaded = true;
      for (const hook of this.#loadedHooks) hook();
    });
    // On some systems the browser outlives its last window.
    browser.session.on('Target.targetDestroyed', gone => {
      if (gone.targetId === targetId) browser.session.post('Browser.close');
    });
  }

  bringToFront(): void {
    this.#restore().catch(() => {}); // closed meanwhile
    this.#page.post('Page.bringToFront');
  }

  async #restore(): Promise<void> {
    const { session } = this.#browser;
    const { windowId, bounds } = await session.send('Browser.getWindowForTarget', { targetId: this.#targetId });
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
