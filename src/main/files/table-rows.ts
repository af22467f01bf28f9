// Limits and errors for reading tables from CSV and XLSX files.
import { DomainError } from '@orvane/domain';

export const MAX_TABLE_BYTES = 5 * 1024 * 1024;
/** The maximum number of rows in a table file. Blank rows aren't counted. */
export const MAX_TABLE_ROWS = 5000;

export const isBlankRow = (row: readonly string[]): boolean => row.every(cell => cell.trim() === '');

export function addRowOrThrow(rows: string[][], row: string[]): void {
  rows.push(row);
  if (rows.length > MAX_TABLE_ROWS) throw new TableFileError('TOO_MANY_ROWS');
}

export type TableFileProblem = 'FILE_TOO_BIG' | 'NOT_A_TABLE_FILE' | 'NOT_A_WORKBOOK' | 'TOO_MANY_ROWS' | 'CSV_UNCLOSED_QUOTE';

export class TableFileError extends DomainError {
  override readonly name = 'TableFileError';

  constructor(code: TableFileProblem) {
    super(code, code);
  }
}
