import { setTimeout as wait } from 'node:timers/promises';
import { LAST_SAVE } from '@orvane/requests';
import type { Desktop } from '../shell/index.ts';
import { kindOf, type Log } from './log.ts';
// Not from the index: the updater behind it would hold up the start.
import { type DownloadedInstaller, startInstaller } from './updates/installer.ts';

export interface QuitDeps {
  desktop: Pick<Desktop, 'onQuit' | 'exit' | 'closeWindow'>;
  log: Pick<Log, 'error'>;
  /** What holds no records but would outlast the window, such as prints that wait for their dialog. Stopped first. */
  stopWaiting(): void;
  /** Absent after a refused start, which has no database to close. */
  core(): { close(): Promise<void> } | undefined;
}

export interface Quitting {
  /** Starts this installer as the very last step, when nothing of the application runs any more. */
  installOnExit(installer: DownloadedInstaller): void;
  installsOnExit(): boolean;
  exitApp(code: number): Promise<never>;
  /** For a failure that nothing caught: what goes on after one can't be trusted, so the application ends with 1. */
  endAfter(failure: unknown): void;
}

/** After such a failure, the work that the database waits for may never end. */
const LAST_WORK_MS = 10_000;

/** Closes the window, and then the database, before the application ends, once, however often it is asked to quit. */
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
    await desktop.closeWindow(LAST_SAVE);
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
      log.error(`The app ends, since nothing caught a failure (${kindOf(failure)}).`, failure);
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
