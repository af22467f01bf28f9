import { setTimeout as wait } from 'node:timers/promises';
import { type Browser, hasDisplay, LONGEST_CLOSING_MS, startBrowser } from './browser.ts';
import type { Session } from './connection.ts';
import type { Desktop, WindowRequest } from './desktop.ts';
import { showOpenDialog, showSaveDialog } from './file-dialogs.ts';
import { APP_NAME, findOrCreateBrowserFolder, findOrCreateFolders, isPackagedAt } from './folders.ts';
import { openMainWindow } from './main-window.ts';
import { openLink, openPath, showInFolder } from './outside.ts';
import { answerScreenshotRequests } from './pictures.ts';
import { hasSpaceForPrinting } from './printed-files.ts';
import { createSafeStorage } from './safe-storage.ts';
import { claimSingleInstance } from './single-instance.ts';

export type * from './desktop.ts';

/** Connects the application in `appFolder` to the operating system: its windows, dialogs, folders and key store. */
export function createDesktop(appFolder: string, windowSize: { width: number; height: number }): Desktop {
  const isPackaged = isPackagedAt(appFolder);
  const folders = findOrCreateFolders(isPackaged, process.env);
  /** The environment variables for developers. An installed copy ignores them. */
  const wishes: NodeJS.ProcessEnv = isPackaged ? {} : process.env;

  const quitHooks: ((quit: { hold(): void }) => void)[] = [];
  let browser: Promise<Browser> | undefined;
  const answerer = Promise.withResolvers<(request: WindowRequest) => Promise<unknown>>();

  const ending = new AbortController();
  /**
   * Returns a signal that also aborts when the application quits. Otherwise, file dialogs would stay open, because they are
   * separate programs.
   */
  const untilQuit = (end: AbortSignal) => AbortSignal.any([end, ending.signal]);

  let exiting: Promise<never> | undefined;
  const exit: Desktop['exit'] = (code, lastStep) => {
    ending.abort();
    // A browser that hangs is killed before this process ends. Otherwise, the next start couldn't open a window.
    exiting ??= closeWindow(browser, LONGEST_CLOSING_MS + 1000).then(() => {
      lastStep?.();
      process.exit(code);
    });
    return exiting;
  };

  function quit(): void {
    ending.abort();
    let isHeld = false;
    for (const hook of quitHooks) {
      hook({
        hold: () => {
          isHeld = true;
        },
      });
    }
    if (!isHeld) void exit(0);
  }
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quit);

  return {
    isPackaged,
    appName: APP_NAME,
    folders,
    safeStorage: createSafeStorage(),
    claimSingleInstance: onSecondStart => claimSingleInstance(folders.userData, onSecondStart),

    // The browser takes the longest to start, so it starts while the database is being opened.
    async ready() {
      browser = startBrowser({
        ...windowSize,
        profileFolder: findOrCreateBrowserFolder(folders.userData),
        program: wishes.ORVANE_BROWSER,
        debugPort: wishes.ORVANE_DEBUG_PORT,
        devTools: !isPackaged,
      });
      // The empty handler only prevents an unhandled rejection. `openMainWindow` reports the error.
      browser.catch(() => {});
    },
    async openMainWindow(settings) {
      if (!browser) throw new Error('A window was opened before the desktop was ready');
      const opened = await browser;
      if (!isPackaged && !hasDisplay()) answerScreenshotRequests(folders.userData, opened.page);
      return openMainWindow(opened, settings, async request => (await answerer.promise)(request));
    },
    onRequest: answerer.resolve,

    async showPrintDialog(pdf, name, end) {
      if (!browser || !hasDisplay() || !(await hasSpaceForPrinting())) return 'not-shown';
      const { printing, page } = await browser;
      return printing.print(page, pdf, name, untilQuit(end));
    },
    showSaveDialog: (question, end) => showSaveDialog(question, untilQuit(end)),
    showOpenDialog: (question, end) => showOpenDialog(question, untilQuit(end)),
    openPath,
    showInFolder,
    openLink,
    async closeWindow(lastEvent) {
      await withinMoments(
        browser?.then(({ page }) => sendLastEvent(page, lastEvent)),
        LONGEST_SAVE_MS,
      );
      await closeWindow(browser);
    },
    quit,
    onQuit: hook => quitHooks.push(hook),
    exit,
  };
}

async function sendLastEvent(page: Session, name: string): Promise<void> {
  const expression = `(async (detail = []) => {
    dispatchEvent(new CustomEvent('${name}', { detail }));
    await Promise.allSettled(detail);
  })()`;
  await page.send('Runtime.evaluate', { expression, awaitPromise: true });
}

const closeWindow = (browser: Promise<Browser> | undefined, longestWaitMs?: number) =>
  withinMoments(
    browser?.then(({ close, ended }) => {
      close();
      return ended;
    }),
    longestWaitMs,
  );

const LONGEST_WAIT_MS = 2000;
/** The page itself waits up to three seconds for its saves. */
const LONGEST_SAVE_MS = 4000;

/** Waits for `work`, but not longer than `ms`, in case the browser failed to start or doesn't respond. */
async function withinMoments(work: Promise<void> | undefined, ms = LONGEST_WAIT_MS): Promise<void> {
  await Promise.race([work?.catch(() => {}), wait(ms)]);
}
