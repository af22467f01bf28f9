import { accessSync, chmodSync, constants, existsSync, mkdirSync, mkdtempSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Folders } from './desktop.ts';

export const APP_NAME = 'Orvane';

/** Where each system keeps a person's application data. */
const APPLICATION_DATA: Partial<Record<NodeJS.Platform, (env: NodeJS.ProcessEnv) => string>> = {
  darwin: () => join(homedir(), 'Library', 'Application Support'),
  win32: env => env.APPDATA ?? join(homedir(), 'AppData', 'Roaming'),
};
const configFolder = (env: NodeJS.ProcessEnv) => env.XDG_CONFIG_HOME || join(homedir(), '.config');

/** An installed copy comes without the folder of development tools. */
export const isPackagedAt = (appFolder: string): boolean => !existsSync(join(appFolder, 'dev', 'start.mjs'));

/**
 * A run from the sources has a data folder of its own, since its key may lie in another key store than the installed
 * application's; `ORVANE_USER_DATA` gives it any other.
 */
export function openFolders(isPackaged: boolean, env: NodeJS.ProcessEnv): Folders {
  const own = join((APPLICATION_DATA[process.platform] ?? configFolder)(env), isPackaged ? APP_NAME : `${APP_NAME} development`);
  const given = isPackaged ? undefined : env.ORVANE_USER_DATA;
  const userData = given ? resolve(given) : own;
  mkdirSync(userData, { recursive: true, mode: 0o700 });
  if (!given) closeToOthers(userData);
  return { userData, documents: documentsFolder(env), temporary: temporaryFolder(userData, env) };
}

/** Whoever makes the folder by hand, to put the configuration into it, leaves it open on many a system. */
function closeToOthers(folder: string): void {
  try {
    chmodSync(folder, 0o700);
  } catch {} // a disk without such rights, which is no reason not to start
}

/** Linux has one temporary folder for everybody, and one in memory for each person who is signed in at its screen. */
function temporaryFolder(userData: string, env: NodeJS.ProcessEnv): string {
  if (process.platform !== 'linux') return tmpdir();
  return env.XDG_RUNTIME_DIR || join(userData, 'temporary');
}

/** Where the window's browser keeps its own files. It needs such a place even to say that nothing can be written here. */
export function windowFolder(userData: string): string {
  const own = join(userData, 'window');
  try {
    mkdirSync(own, { recursive: true, mode: 0o700 });
    accessSync(own, constants.W_OK);
    return own;
  } catch {
    return mkdtempSync(join(tmpdir(), 'orvane-window-'));
  }
}

/** Linux names the Documents folder in the person's own language, in this file. */
function documentsFolder(env: NodeJS.ProcessEnv): string {
  const usual = join(homedir(), 'Documents');
  const names = join(configFolder(env), 'user-dirs.dirs');
  if (process.platform !== 'linux' || !existsSync(names)) return usual;
  const named = /^XDG_DOCUMENTS_DIR="(.+)"$/m.exec(readFileSync(names, 'utf8'))?.[1]?.replace('$HOME', homedir());
  // Where the person has no such folder, the home folder itself stands there.
  return named && resolve(named) !== homedir() ? named : usual;
}
