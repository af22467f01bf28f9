// What holds for the rows of every table file that is read, whatever its kind.
import { DomainError } from '@orvane/domain';

export const MAX_TABLE_BYTES = 5 * 1024 * 1024;
/** Blank rows don't count. */
export const MAX_TABLE_ROWS = 5000;

export const isBlankRow = (row: readonly string[]): boolean => row.every(cell => cell.trim() === '');

/** Adds a row to those that a file has; fails as soon as they are too many. */
export function addRow(rows: string[][], row: string[]): void {
  rows.push(row);
  if (rows.length > MAX_TABLE_ROWS) throw new TableFileError('TOO_MANY_ROWS');
}

export type TableFileProblem = 'FILE_TOO_BIG' | 'NOT_A_TABLE_FILE' | 'NOT_A_WORKBOOK' | 'TOO_MANY_ROWS' | 'CSV_UNCLOSED_QUOTE';

/** A file that can't be read as a table. */
export class TableFileError extends DomainError {
  override readonly name = 'TableFileError';

  constructor(code: TableFileProblem) {
    super(code, code);
  }
}
