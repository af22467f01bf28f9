import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { callPrivately, listenPrivately, makePrivateFolder } from './private-socket.ts';

/** Runs from the sources set things up before they run, and that too is for one at a time. */
type Step = 'setting-up' | 'running';

/** The folder of the copy that runs on this data; only its owner can enter it. */
export const runningFolder = (userData: string, step: Step = 'running'): string => join(userData, step);

const SOCKET = 'second-start';

/** Somewhat more than a copy whose window was closed takes to end. One that hangs holds nobody up for longer. */
const LONGEST_WAIT_MS = 10_000;
const NEXT_ATTEMPT_MS = 100;

/** True when the later copy can leave it at that, false when this one is about to end. */
type AnswerSecondStart = () => boolean | Promise<boolean>;

/**
 * Answers whether this process is the only one on the data folder. A later one tells the first that it was started and gets the
 * answer false, unless the first is ending: then it waits for that and takes its place.
 */
export async function claimSingleInstance(
  userData: string,
  onSecondStart: AnswerSecondStart,
  step: Step = 'running',
): Promise<boolean> {
  const folder = runningFolder(userData, step);
  const latest = performance.now() + LONGEST_WAIT_MS;
  while (!lock(folder)) {
    // Nobody answers either while the first has just begun and doesn't listen yet.
    if ((await tell(folder)) || performance.now() > latest) return false;
    await wait(NEXT_ATTEMPT_MS);
  }
  // Heard only once it says something: on Windows, others can open the connection.
  await listenPrivately(folder, SOCKET, second =>
    second.once('data', async () => second.end((await onSecondStart()) ? 'heard' : '')),
  );
  return true;
}

/** Tells the copy that runs on this data folder that it was started again; answers false when there is none, or one that ends. */
export const tellRunningCopy = (userData: string): Promise<boolean> => tell(runningFolder(userData));

async function tell(folder: string): Promise<boolean> {
  const first = await callPrivately(folder, SOCKET);
  if (!first) return false;
  const { promise, resolve } = Promise.withResolvers<boolean>();
  first.once('data', () => resolve(true)).once('close', () => resolve(false));
  first.setTimeout(LONGEST_WAIT_MS, () => first.destroy()).write('started again');
  return promise;
}

/** Held for as long as the process lives; without this list, they would be let go of when memory is cleared up. */
const locks: DatabaseSync[] = [];
const SQLITE_BUSY = 5;

/** Of all locks on files, the database's is the one that Node has. The system takes it back however the process ends. */
function lock(folder: string): boolean {
  let file: DatabaseSync | undefined;
  try {
    makePrivateFolder(folder);
    file = new DatabaseSync(join(folder, 'lock'));
    file.exec('PRAGMA journal_mode = memory; BEGIN EXCLUSIVE');
    locks.push(file);
    return true;
  } catch (error) {
    file?.close();
    // Where nothing can be written, the window must still open to say so.
    return !(error instanceof Error && 'errcode' in error && error.errcode === SQLITE_BUSY);
  }
}
