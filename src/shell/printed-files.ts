// On Linux, the browser writes each printed document to a temporary file, and often leaves it there. So the browser gets a folder
// of its own for temporary files, and the application deletes the documents in it.
import { createHash } from 'node:crypto';
import { lstatSync, readdirSync, rmdirSync, unlinkSync } from 'node:fs';
import { statfs } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createPrivateFolderIfMissing } from './private-socket.ts';

/** The free space that the browser needs for temporary files, in bytes. With less, it can lose a document but report it as printed. */
const NEEDED_BYTES = 20_000_000;

export async function hasSpaceForPrinting(): Promise<boolean> {
  const { bavail, bsize } = await statfs(tmpdir());
  return bavail * bsize >= NEEDED_BYTES;
}

/** The browser's folder for temporary files. Its path is short, because the browser also creates a socket there. */
export const temporaryFolderOf = (profileFolder: string): string =>
  join(tmpdir(), `orvane-${createHash('sha256').update(profileFolder).digest('hex').slice(0, 16)}`);

/** Creates the folder so that only this user can open it. Returns undefined if that isn't possible or not needed. */
export function createTemporaryFolder(profileFolder: string): string | undefined {
  if (process.platform !== 'linux') return undefined;
  const folder = temporaryFolderOf(profileFolder);
  try {
    createPrivateFolderIfMissing(folder);
    // All users share `/tmp`, so another user may have taken the name.
    if (lstatSync(folder).uid !== process.getuid?.()) return undefined;
    deletePrintedFiles(folder);
    return folder;
  } catch {
    return undefined; // for example if the disk is full, when the window must still open
  }
}

/** Deletes the printed documents, but not the folders that the browser still uses. */
export function deletePrintedFiles(folder: string): void {
  try {
    for (const entry of readdirSync(folder, { withFileTypes: true })) if (entry.isFile()) unlinkSync(join(folder, entry.name));
  } catch {} // the browser may be deleting the same file, and the rest is deleted the next time
}

/** Called when the browser has ended. */
export function removeTemporaryFolder(folder: string): void {
  deletePrintedFiles(folder);
  try {
    rmdirSync(folder);
  } catch {} // an earlier browser that is still closing may use the folder
}
