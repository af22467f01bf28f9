// Where processes of one person reach each other: a socket in a folder that nobody else can enter.
import { createHash } from 'node:crypto';
import { mkdirSync, openSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { connect, createServer, type Socket } from 'node:net';
import { join } from 'node:path';

/** Listens there for as long as the process lives, and not at all where nothing can be written. */
export async function listenPrivately(folder: string, name: string, onCall: (caller: Socket) => void): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const server = createServer(caller => onCall(caller.on('error', () => {})));
  server.on('error', () => resolve()).unref();
  try {
    makePrivateFolder(folder);
    // One that was left over by a killed process would be in the way.
    await rm(join(folder, name), { force: true });
    server.listen(addressOf(folder, name), resolve);
  } catch {
    resolve();
  }
  return promise;
}

/** Undefined when nobody listens there. */
export function callPrivately(folder: string, name: string): Promise<Socket | undefined> {
  const { promise, resolve } = Promise.withResolvers<Socket | undefined>();
  try {
    const socket = connect(addressOf(folder, name));
    socket.on('connect', () => resolve(socket)).on('error', () => resolve(undefined));
  } catch {
    resolve(undefined); // not even the folder is there
  }
  return promise;
}

export function makePrivateFolder(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
}

function addressOf(folder: string, name: string): string {
  const path = join(folder, name);
  // Windows has no such files. Others can see this name and listen, but not write.
  if (process.platform === 'win32') return `\\\\.\\pipe\\orvane-${createHash('sha256').update(path).digest('hex').slice(0, 32)}`;
  // A socket's address may hold about a hundred letters, fewer than many a folder's path; the open folder has a short one.
  return process.platform === 'linux' ? `/proc/self/fd/${opened(folder)}/${name}` : path;
}

/** Once each, since whoever waits for another copy to end calls it again and again. */
const openedFolders = new Map<string, number>();

function opened(folder: string): number {
  const file = openedFolders.get(folder) ?? openSync(folder, 'r');
  openedFolders.set(folder, file);
  return file;
}
