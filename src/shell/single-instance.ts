import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { connectToPrivateSocket, createPrivateFolderIfMissing, listenOnPrivateSocket } from './private-socket.ts';

/** Each step may be done by only one process at a time. `setting-up` is used only in development. */
type Step = 'setting-up' | 'running';

/**
 * The folder with the lock and the socket of the running application. Only the user who started the application can open the
 * folder.
 */
export const getLockAndSocketFolder = (userData: string, step: Step = 'running'): string => join(userData, step);

const SOCKET = 'second-start';

/**
 * How long to wait for the running application to respond or to end, in milliseconds. After its window was closed, it ends sooner
 * than this, even if its browser hangs and the server doesn't respond.
 */
const LONGEST_WAIT_MS = 15_000;
const NEXT_ATTEMPT_MS = 100;

/**
 * Called in the running application when it is started a second time. Returns false if the running application is about to end.
 */
type AnswerSecondStart = () => boolean | Promise<boolean>;

/**
 * Returns true if this process may use the data folder. If another copy of the application is using it, tells that copy about
 * this start and returns false. But if that copy is about to end, waits and takes its place.
 */
export async function claimSingleInstance(
  userData: string,
  onSecondStart: AnswerSecondStart,
  step: Step = 'running',
): Promise<boolean> {
  const folder = getLockAndSocketFolder(userData, step);
  const latest = performance.now() + LONGEST_WAIT_MS;
  while (!lock(folder)) {
    // If the running copy has only just started, it can't respond yet. So this process tries again for some seconds.
    if ((await tell(folder)) || performance.now() > latest) return false;
    await wait(NEXT_ATTEMPT_MS);
  }
  // On Windows, other users of the computer can also connect to this socket, but they can't send anything. So a connection counts
  // as a second start of the application only if data arrives.
  await listenOnPrivateSocket(folder, SOCKET, second =>
    second.once('data', async () => second.end((await onSecondStart()) ? 'heard' : '')),
  );
  return true;
}

/**
 * Tells the running application that the user has started it again. Returns false if no application is running, or if it is about
 * to end.
 */
export const tellRunningCopy = (userData: string): Promise<boolean> => tell(getLockAndSocketFolder(userData));

async function tell(folder: string): Promise<boolean> {
  const first = await connectToPrivateSocket(folder, SOCKET);
  if (!first) return false;
  const { promise, resolve } = Promise.withResolvers<boolean>();
  first.once('data', () => resolve(true)).once('close', () => resolve(false));
  first.setTimeout(LONGEST_WAIT_MS, () => first.destroy()).write('started again');
  return promise;
}

/** The locks held until the process ends. Without this list, garbage collection would release them. */
const locks: DatabaseSync[] = [];
const SQLITE_BUSY = 5;

/**
 * Locks the folder with an SQLite database, because Node has no other file locks. The system releases the lock when the process
 * ends, even after a crash.
 */
function lock(folder: string): boolean {
  let file: DatabaseSync | undefined;
  try {
    createPrivateFolderIfMissing(folder);
    file = new DatabaseSync(join(folder, 'lock'));
    file.exec('PRAGMA journal_mode = memory; BEGIN EXCLUSIVE');
    locks.push(file);
    return true;
  } catch (error) {
    file?.close();
    // Returns false if another process has locked the folder (`SQLITE_BUSY`). After any other error, the application starts
    // anyway, because only its window can report the problem.
    return !(error instanceof Error && 'errcode' in error && error.errcode === SQLITE_BUSY);
  }
}
