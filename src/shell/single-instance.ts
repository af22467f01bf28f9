import { createHash } from 'node:crypto';
import { unlinkSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';

/**
 * A name that one process at a time can listen on. On Linux and Windows the system frees it with the process, however that
 * ends; elsewhere it is a file that may be left over.
 */
const ADDRESSES: Partial<Record<NodeJS.Platform, (name: string) => string>> = {
  linux: name => `\0${name}`,
  win32: name => `\\\\.\\pipe\\${name}`,
};

function addressOf(userData: string, step: Step): string {
  const path = join(userData, step);
  const name = `orvane-${createHash('sha256').update(path).digest('hex').slice(0, 32)}`;
  return ADDRESSES[process.platform]?.(name) ?? path;
}

/** Runs from the sources set things up before they run, and that too is for one at a time. */
type Step = 'setting-up' | 'running';

/**
 * Answers whether this process is the only one on the data folder. A later one tells the first that it was started and
 * gets the answer false.
 */
export async function claimSingleInstance(userData: string, onSecondStart: () => void, step: Step = 'running'): Promise<boolean> {
  const address = addressOf(userData, step);
  if (await listen(address, onSecondStart)) return true;
  if (await tell(address)) return false;
  if (!ADDRESSES[process.platform]) unlinkSync(address);
  return listen(address, onSecondStart);
}

/** Tells the copy that runs on this data folder that it was started again; answers false when there is none. */
export const tellRunningCopy = (userData: string): Promise<boolean> => tell(addressOf(userData, 'running'));

function tell(address: string): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  connect(address)
    .on('connect', () => resolve(true))
    .on('error', () => resolve(false))
    .resume();
  return promise;
}

function listen(address: string, onSecondStart: () => void): Promise<boolean> {
  const { promise, resolve, reject } = Promise.withResolvers<boolean>();
  const server = createServer(second => {
    second.on('error', () => {}).end();
    onSecondStart();
  });
  server.on('error', (error: NodeJS.ErrnoException) => (error.code === 'EADDRINUSE' ? resolve(false) : reject(error)));
  server.listen(address, () => resolve(true));
  server.unref();
  return promise;
}
