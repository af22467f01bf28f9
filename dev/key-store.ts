// Starts a key store for the application's database key on Linux computers without a desktop, such as servers. The key store's
// password is in a file that only the owner can read.
import { spawn, spawnSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { hasDisplay } from '../src/shell/browser.ts';

const SECRET = 'secret';

/**
 * A shell script that unlocks the key store, which keeps the application's secrets, and prints the address of its D-Bus. The last
 * line keeps the key store running until the process that started this script ends or is killed.
 */
const HOLD_OPEN = `
  gnome-keyring-daemon --unlock --components=secrets < ${SECRET} > /dev/null
  echo "$DBUS_SESSION_BUS_ADDRESS"
  exec cat > /dev/null`;

const folderOf = (userData: string) => join(userData, 'key-store');

/**
 * Whether a data folder needs its own key store instead of the computer's. The result must be the same at every start, because
 * only the key store that saved the database key can return it.
 */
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

/** Writes a temporary file and renames it, so that an interrupted start leaves no incomplete secret. */
function makeSecret(path: string): void {
  writeFileSync(`${path}.part`, randomBytes(32).toString('hex'), { mode: 0o600 });
  renameSync(`${path}.part`, path);
}

/**
 * Starts a key store, the program that keeps the application's secrets on Linux. Returns the address of the D-Bus on which it can
 * be reached. The key store runs as long as this process.
 */
export async function openOwnKeyStore(userData: string): Promise<string> {
  const folder = folderOf(userData);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if (!existsSync(join(folder, SECRET))) makeSecret(join(folder, SECRET));

  const session = spawn('dbus-run-session', ['--', 'sh', '-c', HOLD_OPEN], {
    cwd: folder,
    env: { ...process.env, XDG_DATA_HOME: folder, XDG_RUNTIME_DIR: folder },
    stdio: ['pipe', 'pipe', 'ignore'],
    detached: true, // Ctrl+C must end only the application, which needs its key store while it closes
  });
  session.unref();
  const address = await new Promise<string>((resolve, reject) => {
    session.stdout.setEncoding('utf8').once('data', (line: string) => resolve(line.trim()));
    session.on('error', reject).on('exit', () => reject(new Error('The key store could not be started')));
  });
  // The pipes must not keep this process running when it has nothing else to do.
  for (const pipe of [session.stdin, session.stdout]) if ('unref' in pipe && typeof pipe.unref === 'function') pipe.unref();
  return address;
}
