// Saves a file where the person chooses, and reads a price or rate list that they pick.
import { constants, open, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join, resolve, sep } from 'node:path';
import { DomainError } from '@orvane/domain';
import type { Desktop } from '../../shell/index.ts';
import { MAX_TABLE_BYTES, TableFileError } from '../files/table-rows.ts';

/** What the save dialog calls each kind of file. */
export const SAVED_TYPES = {
  pdf: 'PDF',
  xlsx: 'Excel workbook',
  csv: 'CSV (comma separated)',
} as const;
type SavedType = keyof typeof SAVED_TYPES;

const hasEnding = (path: string, type: SavedType): boolean => path.toLowerCase().endsWith(`.${type}`);

/** Answers false when the person cancelled. */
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
    // The dialog asked about the name as it was typed, so the completed one may belong to a file nobody gave up.
    const completed = `${chosen}.${type}`;
    if (await writeNew(completed, file)) return true;
    proposedPath = completed;
  }
}

async function replace(path: string, file: Uint8Array): Promise<void> {
  try {
    await writeFile(path, file, { mode: modeFor(path) });
  } catch (error) {
    // A spreadsheet program on Windows keeps what it shows to itself.
    if (codeOf(error) === 'EBUSY') throw new DomainError('FILE_IN_USE', 'The file is open in another program');
    throw error;
  }
}

/** Many a computer leaves people's homes open to each other. Elsewhere, as in a folder of the whole lab, the folder decides. */
const modeFor = (path: string): number => (resolve(path).startsWith(homedir() + sep) ? 0o600 : 0o666);

/** Answers false, and writes nothing, when there is such a file. */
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

/** Null when the person cancelled. A larger file comes as one byte too many, unread, for the table reader to refuse. */
export async function openTableFile(
  { showOpenDialog }: Pick<Desktop, 'showOpenDialog'>,
  leaving: AbortSignal,
): Promise<TableFile | null> {
  const path = await showOpenDialog({ label: 'Price list (CSV or Excel)', extensions: ['csv', 'xlsx'] }, leaving);
  if (!path) return null;
  // Pipes and devices may have no end. Without the second flag opening a pipe alone would wait for whoever writes into it.
  await using file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
  const found = await file.stat();
  if (!found.isFile()) throw new TableFileError('NOT_A_TABLE_FILE');
  const bytes = found.size > MAX_TABLE_BYTES ? new Uint8Array(MAX_TABLE_BYTES + 1) : await file.readFile();
  return { name: basename(path), bytes };
}
