// Connects processes of the same user, through a socket in a folder that other users can't open.
import { createHash } from 'node:crypto';
import { mkdirSync, openSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { connect, createServer, type Socket } from 'node:net';
import { join } from 'node:path';

/** Listens on a socket until the process ends. If the folder can't be written, this does nothing. */
export async function listenOnPrivateSocket(folder: string, name: string, onCall: (caller: Socket) => void): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const server = createServer(caller => onCall(caller.on('error', () => {})));
  server.on('error', () => resolve()).unref();
  try {
    createPrivateFolderIfMissing(folder);
    // A killed process may have left its socket file behind.
    await rm(join(folder, name), { force: true });
    server.listen(addressOf(folder, name), resolve);
  } catch {
    resolve();
  }
  return promise;
}

/** Connects to a socket. Returns undefined if no process is listening. */
export function connectToPrivateSocket(folder: string, name: string): Promise<Socket | undefined> {
  const { promise, resolve } = Promise.withResolvers<Socket | undefined>();
  try {
    const socket = connect(addressOf(folder, name));
    socket.on('connect', () => resolve(socket)).on('error', () => resolve(undefined));
  } catch {
    resolve(undefined); // the folder doesn't exist
  }
  return promise;
}

/** Creates a folder that only this user can open. An existing folder keeps its permissions. */
export function createPrivateFolderIfMissing(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
}

function addressOf(folder: string, name: string): string {
  const path = join(folder, name);
  // On Windows, other users can find this pipe and read from it, but not write to it. The listening process must not send
  // secrets.
  if (process.platform === 'win32') return `\\\\.\\pipe\\orvane-${createHash('sha256').update(path).digest('hex').slice(0, 32)}`;
  // `/proc/self/fd` shortens the folder's path, because a socket's path can have only about a hundred characters.
  return process.platform === 'linux' ? `/proc/self/fd/${opened(folder)}/${name}` : path;
}

/**
 * The file descriptors of opened folders, by path. On Linux, `addressOf` uses the descriptor instead of the folder's path, which
 * may be too long for a socket. Descriptors are reused, because a process may try to connect to a socket many times.
 */
const openedFolders = new Map<string, number>();

function opened(folder: string): number {
  const file = openedFolders.get(folder) ?? openSync(folder, 'r');
  openedFolders.set(folder, file);
  return file;
}
