// The two folders that hold patients' PDFs for a while: prints on their way to the printer, and what waits to be dragged
// into a chat. Files older than a day go.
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

/** A folder that is not there holds nothing to clear, and a file that can't go now goes another day. */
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

/** The name itself, or with the first number that makes it free. The file system says what is taken: it may not tell "r1" from "R1". */
export function freePath(dir: string, fileName: string): string {
  const { name, ext } = parse(fileName);
  const isTaken = (path: string) => lstatSync(path, { throwIfNoEntry: false }) !== undefined;
  let path = join(dir, fileName);
  for (let number = 2; isTaken(path); number++) path = join(dir, `${name} (${number})${ext}`);
  return path;
}

/**
 * Clears the folder and writes a new file there under a free name. It runs without a pause, so that nothing can take the
 * name meanwhile; other people of this computer can neither read the file nor its name.
 */
export function putDocument(dir: string, fileName: string, bytes: Uint8Array, now: Date): string {
  mkdirSync(dir, { recursive: true, mode: 0o700 });
  clearOldFiles(dir, now);
  const path = freePath(dir, fileName);
  writeFileSync(path, bytes, { flag: 'wx', mode: 0o600 });
  return path;
}
