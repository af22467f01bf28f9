import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { callPrivately, listenPrivately, makePrivateFolder } from './private-socket.ts';

/** Runs from the sources set things up before they run, and that too is for one at a time. */
type Step = 'setting-up' | 'running';

/** The folder of the copy that runs on this data; only its owner can enter it. */
export const runningFolder = (userData: string, step: Step = 'running'): string => join(userData, step);

const SOCKET = 'second-start';

/**
 * Answers whether this process is the only one on the data folder. A later one tells the first that it was started and
 * gets the answer false.
 */
export async function claimSingleInstance(userData: string, onSecondStart: () => void, step: Step = 'running'): Promise<boolean> {
  const folder = runningFolder(userData, step);
  if (!lock(folder)) {
    await tell(folder);
    return false;
  }
  // Heard only once it says something: on Windows, others can open the connection.
  await listenPrivately(folder, SOCKET, second => second.once('data', onSecondStart));
  return true;
}

/** Tells the copy that runs on this data folder that it was started again; answers false when there is none. */
export const tellRunningCopy = (userData: string): Promise<boolean> => tell(runningFolder(userData));

async function tell(folder: string): Promise<boolean> {
  const first = await callPrivately(folder, SOCKET);
  if (!first) return false;
  await new Promise<void>(resolve => first.end('started again', resolve));
  return true;
}

/** Held for as long as the process lives; without this list, they would be let go of when memory is cleared up. */
const locks: DatabaseSync[] = [];
const SQLITE_BUSY = 5;

/** Of all locks on files, the database's is the one that Node has. The system takes it back however the process ends. */
function lock(folder: string): boolean {
  try {
    makePrivateFolder(folder);
    const file = new DatabaseSync(join(folder, 'lock'));
    locks.push(file);
    file.exec('PRAGMA journal_mode = memory; BEGIN EXCLUSIVE');
    return true;
  } catch (error) {
    // Where nothing can be written, the window must still open to say so.
    return !(error instanceof Error && 'errcode' in error && error.errcode === SQLITE_BUSY);
  }
}
