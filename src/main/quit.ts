import type { Desktop } from '../shell/index.ts';
import type { Log } from './log.ts';
// Not from the index: the updater behind it would hold up the start.
import { type DownloadedInstaller, startInstaller } from './updates/installer.ts';

export interface QuitDeps {
  desktop: Pick<Desktop, 'onQuit' | 'exit'>;
  log: Pick<Log, 'error'>;
  /** What holds no records but would outlast the window, such as prints that wait for their dialog. Stopped first. */
  stopWaiting(): void;
  /** Absent after a refused start, which has no database to close. */
  core(): { close(): Promise<void> } | undefined;
}

export interface Quitting {
  /** Starts this installer as the very last step, when nothing of the application runs any more. */
  installOnExit(installer: DownloadedInstaller): void;
  exitApp(code: number): Promise<never>;
}

/** Closes the database before the application ends, once, however often it is asked to quit. */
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
    const code = await close(open, log);
    await exitApp(code);
  });

  return {
    installOnExit(installer) {
      installerOnExit = installer;
    },
    exitApp,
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
