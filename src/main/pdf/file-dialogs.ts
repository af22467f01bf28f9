// Lets the user choose where to save a file, or which table to read, such as a price list.
import { constants, open, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join, resolve, sep } from 'node:path';
import { DomainError } from '@orvane/domain';
import type { Desktop } from '../../shell/index.ts';
import { MAX_TABLE_BYTES, TableFileError } from '../files/table-rows.ts';

/** The names of file types in the save dialog. */
export const SAVED_TYPES = {
  pdf: 'PDF',
  xlsx: 'Excel workbook',
  csv: 'CSV (comma separated)',
} as const;
type SavedType = keyof typeof SAVED_TYPES;

const hasEnding = (path: string, type: SavedType): boolean => path.toLowerCase().endsWith(`.${type}`);

/** Saves a file where the user chooses. Returns false if they cancelled. */
export async function saveFile(
  { showSaveDialog, folders }: Pick<Desktop, 'showSaveDialog' | 'folders'>,
  file: Uint8Array,
  fileName: string,
  leaving: AbortSignal,
): Promise<boolean> {
  const type = (['xlsx', 'csv'] as const).find(type => hasEnding(fileName, type)) ?? 'pdf';
  let proposedPath = join(folders.documents, fileName);
  for (;;) {
    const chosen = await showSaveDialog({ proposedPath, label: SAVED_TYPES[type], extensions: [type] }, leaving);
    if (!chosen) return false;
    if (hasEnding(chosen, type)) {
      await replace(chosen, file);
      return true;
    }
    // The user chose a name without the extension, so the dialog hasn't asked whether to replace a file with the complete name.
    // If there is such a file, the dialog opens again.
    const completed = `${chosen}.${type}`;
    if (await writeNew(completed, file)) return true;
    proposedPath = completed;
  }
}

async function replace(path: string, file: Uint8Array): Promise<void> {
  try {
    await writeFile(path, file, { mode: modeFor(path) });
  } catch (error) {
    // On Windows, spreadsheet programs lock the files that they show.
    if (codeOf(error) === 'EBUSY') throw new DomainError('FILE_IN_USE', 'The file is open in another program');
    throw error;
  }
}

/**
 * Returns the permissions for a new file. In the home folder, other users may not read the file, because many computers let users
 * open each other's home folders. In other folders, such as shared ones, the system's usual permissions apply.
 */
const modeFor = (path: string): number => (resolve(path).startsWith(homedir() + sep) ? 0o600 : 0o666);

/** Writes a new file. Returns false if the file already exists, and leaves it unchanged. */
async function writeNew(path: string, file: Uint8Array): Promise<boolean> {
  try {
    await writeFile(path, file, { flag: 'wx', mode: modeFor(path) });
    return true;
  } catch (error) {
    if (codeOf(error) === 'EEXIST') return false;
    throw error;
  }
}

const codeOf = (error: unknown): unknown => (error instanceof Error && 'code' in error ? error.code : undefined);

export interface TableFile {
  name: string;
  bytes: Uint8Array;
}

/**
 * Lets the user choose a table, such as a price list, and reads the file. If the file is too large, it isn't read, and `bytes`
 * contains just enough zeros to exceed the limit. The table reader then reports the problem.
 */
export async function openTableFile(
  { showOpenDialog }: Pick<Desktop, 'showOpenDialog'>,
  leaving: AbortSignal,
): Promise<TableFile | null> {
  const path = await showOpenDialog({ label: 'Price list (CSV or Excel)', extensions: ['csv', 'xlsx'] }, leaving);
  if (!path) return null;
  // Only regular files are read, because pipes and devices may never end. Without `O_NONBLOCK`, opening a pipe would wait until
  // something is written to it.
  await using file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
  const found = await file.stat();
  if (!found.isFile()) throw new TableFileError('NOT_A_TABLE_FILE');
  const bytes = found.size > MAX_TABLE_BYTES ? new Uint8Array(MAX_TABLE_BYTES + 1) : await file.readFile();
  return { name: basename(path), bytes };
}
