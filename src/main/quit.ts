import { setTimeout as wait } from 'node:timers/promises';
import { LAST_SAVE_EVENT } from '@orvane/requests';
import type { Desktop } from '../shell/index.ts';
import { getErrorName, type Log } from './log.ts';
// Imported directly, because `updates/index.ts` also loads the updater, which would delay the start.
import { type DownloadedInstaller, startInstaller } from './updates/installer.ts';

export interface QuitDeps {
  desktop: Pick<Desktop, 'onQuit' | 'exit' | 'closeWindow'>;
  log: Pick<Log, 'error'>;
  /**
   * Called at the beginning of quitting. Stops tasks that store no records but would go on after the window has closed, such as
   * open print dialogs.
   */
  stopWaiting(): void;
  /** Undefined if the database was never opened. Then there is nothing to close. */
  core(): { close(): Promise<void> } | undefined;
}

export interface Quitting {
  /** Remembers this installer, and starts it when the application exits, after everything else has stopped. */
  installOnExit(installer: DownloadedInstaller): void;
  installsOnExit(): boolean;
  exitApp(code: number): Promise<never>;
  /** Ends the application with code 1 after an uncaught error, because its state can't be trusted any more. */
  endAfter(failure: unknown): void;
}

/** How long to wait for running work after an uncaught error, in milliseconds. That work may never end. */
const LAST_WORK_MS = 10_000;

/**
 * Closes the window and then the database before the application ends. This happens only once, even if quitting is requested
 * several times.
 */
export function closeOnQuit({ desktop, log, stopWaiting, core }: QuitDeps): Quitting {
  let closing = false;
  let installerOnExit: DownloadedInstaller | undefined;

  const exitApp = (code: number): Promise<never> =>
    desktop.exit(code, () => {
      if (installerOnExit) startInstaller(installerOnExit, log);
    });

  desktop.onQuit(async quit => {
    stopWaiting();
    const open = core();
    if (!open && !installerOnExit) return;
    quit.hold();
    if (closing) return;
    closing = true;
    await desktop.closeWindow(LAST_SAVE_EVENT);
    const code = await close(open, log);
    await exitApp(code);
  });

  return {
    installOnExit(installer) {
      installerOnExit = installer;
    },
    installsOnExit: () => installerOnExit !== undefined,
    exitApp,
    endAfter(failure) {
      log.error(`The app ends, since nothing caught a failure (${getErrorName(failure)}).`, failure);
      if (closing) return;
      closing = true;
      stopWaiting();
      Promise.race([close(core(), log), wait(LAST_WORK_MS)]).then(() => exitApp(1));
    },
  };
}

async function close(core: { close(): Promise<void> } | undefined, log: Pick<Log, 'error'>): Promise<number> {
  try {
    await core?.close();
    return 0;
  } catch {
    log.error('The database did not close cleanly.');
    return 1;
  }
}
