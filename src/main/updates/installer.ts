import { spawn } from 'node:child_process';
import type { Desktop } from '../../shell/index.ts';
import type { Log } from '../log.ts';
import { matchesPublishedFileSync, type Published } from './published-file.ts';

export interface DownloadedInstaller extends Published {
  path: string;
}

/** Opens the disk image on macOS. The user then drags the application from it into the Applications folder. */
export async function openInstaller({ path }: DownloadedInstaller, desktop: Pick<Desktop, 'openPath'>): Promise<void> {
  const problem = await desktop.openPath(path);
  if (problem) throw new Error('The installer could not be opened.');
}

/**
 * Starts the installer as a separate process that continues after the application has ended. If the file has changed since the
 * download, it isn't started.
 */
export function startInstaller(installer: DownloadedInstaller, log: Pick<Log, 'error'>): void {
  try {
    if (!matchesPublishedFileSync(installer.path, installer)) throw new Error('The installer was changed');
    const started = spawn(installer.path, { detached: true, stdio: 'ignore' }).on('error', () => {});
    // Checks at once whether the installer has started. An "error" event would come only after the application has ended.
    if (started.pid === undefined) throw new Error('The system refused to run it');
    started.unref();
  } catch {
    log.error('The installer could not be started.');
  }
}
