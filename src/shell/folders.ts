import { accessSync, chmodSync, constants, existsSync, mkdirSync, mkdtempSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Folders } from './desktop.ts';

export const APP_NAME = 'Orvane';

/** The folder for users' application data, on macOS and Windows. */
const APPLICATION_DATA: Partial<Record<NodeJS.Platform, (env: NodeJS.ProcessEnv) => string>> = {
  darwin: () => join(homedir(), 'Library', 'Application Support'),
  win32: env => env.APPDATA ?? join(homedir(), 'AppData', 'Roaming'),
};
const configFolder = (env: NodeJS.ProcessEnv) => env.XDG_CONFIG_HOME || join(homedir(), '.config');

/** Whether this is an installed copy. Only a copy with the sources has the folder `dev`. */
export const isPackagedAt = (appFolder: string): boolean => !existsSync(join(appFolder, 'dev', 'start.mjs'));

/**
 * Finds or creates the application's folders. In development, the application may use another key store, which doesn't have the
 * key to the installed application's database. So it has a separate data folder. Developers can choose a different data folder
 * with `ORVANE_USER_DATA`.
 */
export function findOrCreateFolders(isPackaged: boolean, env: NodeJS.ProcessEnv): Folders {
  const own = join((APPLICATION_DATA[process.platform] ?? configFolder)(env), isPackaged ? APP_NAME : `${APP_NAME} development`);
  const given = isPackaged ? undefined : env.ORVANE_USER_DATA;
  const userData = given ? resolve(given) : own;
  mkdirSync(userData, { recursive: true, mode: 0o700 });
  if (!given) closeToOthers(userData);
  return { userData, documents: documentsFolder(env), temporary: temporaryFolder(userData, env) };
}

/**
 * Removes other users' access to the folder. Users may create this folder themselves, to put the configuration file into it, and
 * then others can often read it.
 */
function closeToOthers(folder: string): void {
  try {
    chmodSync(folder, 0o700);
  } catch {} // some disks don't support permissions, and the application must still start
}

/** The folder for temporary files. On Linux, this folder belongs only to the current user, because all users share `/tmp`. */
function temporaryFolder(userData: string, env: NodeJS.ProcessEnv): string {
  if (process.platform !== 'linux') return tmpdir();
  return env.XDG_RUNTIME_DIR || join(userData, 'temporary');
}

/**
 * The folder for the browser's own files. If the data folder can't be written, this is a temporary folder, so that the window can
 * open and show the problem.
 */
export function findOrCreateBrowserFolder(userData: string): string {
  const own = join(userData, 'window');
  try {
    mkdirSync(own, { recursive: true, mode: 0o700 });
    accessSync(own, constants.W_OK);
    return own;
  } catch {
    return mkdtempSync(join(tmpdir(), 'orvane-window-'));
  }
}

/** Finds the Documents folder. On Linux, its name is in the user's language and is read from a file. */
function documentsFolder(env: NodeJS.ProcessEnv): string {
  const usual = join(homedir(), 'Documents');
  const names = join(configFolder(env), 'user-dirs.dirs');
  if (process.platform !== 'linux' || !existsSync(names)) return usual;
  const named = /^XDG_DOCUMENTS_DIR="(.+)"$/m.exec(readFileSync(names, 'utf8'))?.[1]?.replace('$HOME', homedir());
  // On Linux, `user-dirs.dirs` lists the user's folders. If the user has no Documents folder, the file contains the home folder
  // instead.
  return named && resolve(named) !== homedir() ? named : usual;
}
