import type { Browser } from './browser.ts';
import { reopenCrashedPage } from './crashed-page.ts';
import type { MainWindow, WindowRequest, WindowSettings } from './desktop.ts';
import { lockDownWebContents } from './lock-down.ts';
import { closeOutlivedMenus } from './open-menu.ts';
import { ownLocale } from './own-locale.ts';
import { PAGE_URL } from './page-files.ts';
import { connectPageRequests } from './page-requests.ts';

/** Turns the browser's first, still empty page into the application's window. */
export async function openMainWindow(
  browser: Browser,
  settings: WindowSettings,
  answer: (request: WindowRequest) => Promise<unknown>,
): Promise<MainWindow> {
  const { page } = browser;
  const window = new BrowserWindow(browser);
  reopenCrashedPage(page);
  // Dates that follow the computer's own manner would follow the languages that the browser was installed with.
  page.post('Emulation.setLocaleOverride', { locale: ownLocale() });
  const prepared = Promise.all([
    page.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
    page.send('Page.enable'),
    closeOutlivedMenus(browser),
    connectPageRequests(page, browser.pageId, settings.bridgeScript, ({ channel, payload, isMainFrame }) =>
      answer({ channel, payload, sender: { window, isMainFrame } }),
    ),
  ]);
  lockDownWebContents(browser, settings.pageFolder, prepared);
  // The browser is already on its way to the page while it prepares the rest; no file is given out before that is done.
  await Promise.all([prepared, page.send('Page.navigate', { url: PAGE_URL })]);
  return window;
}

class BrowserWindow implements MainWindow {
  readonly #browser: Browser;
  readonly #loadedHooks: (() => void)[] = [];
  #isLoaded = false;
  #isReloading = false;

  constructor(browser: Browser) {
    this.#browser = browser;
    const { page, pageId, session } = browser;
    // The empty page that the window began with tells of its loading as well.
    let isOwn = false;
    page.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) isOwn = frame.url === PAGE_URL;
    });
    page.on('Page.loadEventFired', () => {
      if (isOwn) this.#onLoad();
    });
    // The page holds the window open for typed work and asks in its own words. The browser's question would stop the page's
    // clock while it stands, and an idle computer would not lock.
    page.on('Page.javascriptDialogOpening', () => page.post('Page.handleJavaScriptDialog', { accept: this.#isReloading }));
    // On some systems the browser outlives its last window.
    session.on('Target.detachedFromTarget', ({ targetId }) => {
      if (targetId === pageId) session.post('Browser.close');
    });
  }

  #onLoad(): void {
    this.#isReloading = false;
    // Without this, "back" would lead to the empty page.
    this.#browser.page.post('Page.resetNavigationHistory');
    this.#isLoaded = true;
    for (const hook of this.#loadedHooks) hook();
  }

  bringToFront(): Promise<boolean> {
    this.#restore().catch(() => {}); // closed meanwhile
    return this.#browser.page.send('Page.bringToFront').then(
      () => true,
      () => false,
    );
  }

  async #restore(): Promise<void> {
    const { session, pageId } = this.#browser;
    const { windowId, bounds } = await session.send('Browser.getWindowForTarget', { targetId: pageId });
    if (bounds.windowState !== 'minimized') return;
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
  }

  reload(): void {
    this.#isReloading = true;
    this.#browser.page.post('Page.reload', { ignoreCache: true });
  }

  onLoaded(hook: () => void): void {
    this.#loadedHooks.push(hook);
    if (this.#isLoaded) hook();
  }

  /** The browser's own dialog can't be ended from outside: it would stay open over a lock screen. */
  onFileWanted(choose: () => Promise<string | undefined>): void {
    const { page } = this.#browser;
    let isAsking = false;
    page.on('Page.fileChooserOpened', async ({ backendNodeId }) => {
      // The second of a double press, or a script's own wish for a file, which names no box.
      if (isAsking || backendNodeId === undefined) return;
      isAsking = true;
      const file = await choose();
      isAsking = false;
      if (file) page.post('DOM.setFileInputFiles', { files: [file], backendNodeId });
    });
    page.post('Page.setInterceptFileChooserDialog', { enabled: true });
  }

  onClosed(hook: () => void): void {
    this.#browser.ended.then(hook);
  }
}
