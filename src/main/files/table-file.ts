import { parseCsv } from './csv.ts';
import { readXlsx } from './read-xlsx.ts';
import { MAX_TABLE_BYTES, TableFileError } from './table-rows.ts';

/** Reads the rows of a table file that the user chose. The file's extension decides how it is read; blank rows are left out. */
export async function readTableFile(name: string, bytes: Uint8Array): Promise<string[][]> {
  if (bytes.length > MAX_TABLE_BYTES) throw new TableFileError('FILE_TOO_BIG');
  return readerOf(name)(bytes);
}

function readerOf(name: string): (bytes: Uint8Array) => Promise<string[][]> {
  if (/\.xlsx$/i.test(name)) return readXlsx;
  if (/\.csv$/i.test(name)) return bytes => parseCsv(new TextDecoder().decode(bytes));
  throw new TableFileError('NOT_A_TABLE_FILE');
}
