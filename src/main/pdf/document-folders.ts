// Manages two folders with patients' PDFs: files being printed, and files to be dragged into a chat. Files older than a day are
// deleted.
import { lstatSync, mkdirSync, readdirSync, unlinkSync, writeFileSync } from 'node:fs';
import { join, parse } from 'node:path';
import { DAY_MS } from '@orvane/domain';
import type { Folders } from '../../shell/index.ts';

export const printDir = ({ temporary }: Folders): string => join(temporary, 'Orvane print');
export const outboxDir = ({ documents }: Folders): string => join(documents, 'Orvane', 'WhatsApp outbox');

export function clearDocumentFolders(folders: Folders, now = new Date()): void {
  clearOldFiles(outboxDir(folders), now);
  clearOldFiles(printDir(folders), now);
}

/** Deletes files older than a day. A file that can't be deleted now is tried again the next time. */
export function clearOldFiles(dir: string, now: Date): void {
  for (const name of entriesOf(dir)) {
    const path = join(dir, name);
    try {
      const entry = lstatSync(path);
      if (entry.isFile() && now.getTime() - entry.mtimeMs > DAY_MS) unlinkSync(path);
    } catch {}
  }
}

function entriesOf(dir: string): string[] {
  try {
    return readdirSync(dir);
  } catch {
    return [];
  }
}

/**
 * Returns the path for a new file, with a number added if the name is taken. This is checked on the disk, because some file
 * systems treat "r1" and "R1" as the same name.
 */
export function freePath(dir: string, fileName: string): string {
  const { name, ext } = parse(fileName);
  const isTaken = (path: string) => lstatSync(path, { throwIfNoEntry: false }) !== undefined;
  let path = join(dir, fileName);
  for (let number = 2; isTaken(path); number++) path = join(dir, `${name} (${number})${ext}`);
  return path;
}

/**
 * Must stay synchronous. Otherwise, other code could create a file with the same name before this file is written. The folder is
 * created for this user only, because file names can contain patients' names.
 */
export function clearOldFilesAndWrite(dir: string, fileName: string, bytes: Uint8Array, now: Date): string {
  mkdirSync(dir, { recursive: true, mode: 0o700 });
  clearOldFiles(dir, now);
  const path = freePath(dir, fileName);
  writeFileSync(path, bytes, { flag: 'wx', mode: 0o600 });
  return path;
}
