import type { Browser } from './browser.ts';
import { reopenPageAfterEveryCrash } from './crashed-page.ts';
import type { MainWindow, WindowRequest, WindowSettings } from './desktop.ts';
import { getDateLocale } from './get-date-locale.ts';
import { lockDownWebContents, watchForAppPage } from './lock-down.ts';
import { closeContextMenuOnNavigation } from './open-menu.ts';
import { PAGE_URL } from './page-files.ts';
import { connectPageRequests } from './page-requests.ts';
import { connectWindowKeys } from './window-keys.ts';

/** Loads the application into the empty page with which the browser has started. */
export async function openMainWindow(
  browser: Browser,
  settings: WindowSettings,
  answer: (request: WindowRequest) => Promise<unknown>,
): Promise<MainWindow> {
  const { page } = browser;
  const window = new BrowserWindow(browser);
  reopenPageAfterEveryCrash(page);
  // Sets the format of dates. Otherwise it would depend on the language in which the browser was installed.
  page.post('Emulation.setLocaleOverride', { locale: getDateLocale() });
  const prepared = Promise.all([
    page.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
    page.send('Page.enable'),
    closeContextMenuOnNavigation(browser),
    connectWindowKeys(browser),
    connectPageRequests(page, browser.pageId, settings.bridgeScript, ({ channel, payload, isMainFrame }) =>
      answer({ channel, payload, sender: { window, isMainFrame } }),
    ),
  ]);
  lockDownWebContents(browser, settings.pageFolder, prepared);
  // Starts to load the page while the steps in `prepared` are still running. The page receives its files only after these steps,
  // because `lockDownWebContents` holds them back until then.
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
    const { page, pageId, session, printing } = browser;
    page.on('Page.frameNavigated', ({ frame }) => {
      // The PDF was in a frame of the page that has gone, for example after a crash.
      if (!frame.parentId) printing.cancel();
    });
    const hasAppPageStarted = watchForAppPage(page);
    page.on('Page.loadEventFired', () => {
      // The empty first page also causes this event.
      if (hasAppPageStarted()) this.#onLoad();
    });
    // The browser's dialog asks whether to leave the page. It is answered immediately, because an open dialog would stop the
    // timer that locks idle computers. Except for `reload`, the answer is no, and the page itself asks users about unsaved work.
    page.on('Page.javascriptDialogOpening', () => {
      page.post('Page.handleJavaScriptDialog', { accept: this.#isReloading });
      // The page waits for the end of a print before it lets the window close.
      printing.cancel();
    });
    // On some systems, the browser keeps running after its last window has closed.
    session.on('Target.detachedFromTarget', ({ targetId }) => {
      if (targetId === pageId) this.#browser.close();
    });
  }

  #onLoad(): void {
    this.#isReloading = false;
    // Without this, the browser's "back" would open the empty first page.
    this.#browser.page.post('Page.resetNavigationHistory');
    this.#isLoaded = true;
    for (const hook of this.#loadedHooks) hook();
  }

  bringToFront(): Promise<boolean> {
    this.#restore().catch(() => {}); // fails if the window has closed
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

  /** Replaces the browser's file dialog, because that can't be closed from outside and would stay open over the lock screen. */
  onFileWanted(choose: () => Promise<string | undefined>): void {
    const { page } = this.#browser;
    let isAsking = false;
    page.on('Page.fileChooserOpened', async ({ backendNodeId }) => {
      // Ignores the second click of a double click. Also ignores file dialogs that weren't opened by a file input, because there
      // is no input to fill.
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
