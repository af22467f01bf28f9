// A computer without a desktop, as a server or a build machine, has no key store for the database key. Runs from the sources
// bring one along there: a real one, on a message bus of its own, unlocked with a secret that only its owner can read.
import { spawn, spawnSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { hasDisplay } from '../src/shell/browser.ts';

const SECRET = 'secret';

/** Unlocks the store, tells the bus's address and holds both until the pipe closes, however our process ends. */
const HOLD_OPEN = `
  gnome-keyring-daemon --unlock --components=secrets < ${SECRET} > /dev/null
  echo "$DBUS_SESSION_BUS_ADDRESS"
  exec cat > /dev/null`;

const folderOf = (userData: string) => join(userData, 'key-store');

/** A data folder stays with the key store that it began with, since its key opens in no other. */
export function needsOwnKeyStore(userData: string): boolean {
  if (process.platform !== 'linux') return false;
  if (existsSync(folderOf(userData))) return true;
  return !existsSync(join(userData, 'db-key.enc')) && !(hasDisplay() && hasSecretService());
}

function hasSecretService(): boolean {
  const bus = 'org.freedesktop.DBus';
  const start = ['/org/freedesktop/DBus', `${bus}.StartServiceByName`, 'string:org.freedesktop.secrets', 'uint32:0'];
  return spawnSync('dbus-send', ['--session', '--print-reply', `--dest=${bus}`, ...start], { stdio: 'ignore' }).status === 0;
}

/** Never half of one, as on a full disk: a store that was made with another can't be opened again. */
function makeSecret(path: string): void {
  writeFileSync(`${path}.part`, randomBytes(32).toString('hex'), { mode: 0o600 });
  renameSync(`${path}.part`, path);
}

/** Answers the address of the bus on which the key store listens for as long as this process lives. */
export async function openOwnKeyStore(userData: string): Promise<string> {
  const folder = folderOf(userData);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if (!existsSync(join(folder, SECRET))) makeSecret(join(folder, SECRET));

  const session = spawn('dbus-run-session', ['--', 'sh', '-c', HOLD_OPEN], {
    cwd: folder,
    env: { ...process.env, XDG_DATA_HOME: folder, XDG_RUNTIME_DIR: folder },
    stdio: ['pipe', 'pipe', 'ignore'],
    detached: true, // Ctrl+C is for the application, which still needs its store while it closes
  });
  session.unref();
  const address = await new Promise<string>((resolve, reject) => {
    session.stdout.setEncoding('utf8').once('data', (line: string) => resolve(line.trim()));
    session.on('error', reject).on('exit', () => reject(new Error('The key store could not be started')));
  });
  // Neither pipe keeps a process alive that has nothing else to do.
  for (const pipe of [session.stdin, session.stdout]) if ('unref' in pipe && typeof pipe.unref === 'function') pipe.unref();
  return address;
}
