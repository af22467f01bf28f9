import { BreakTimer } from '../../core/long-work.ts';
import { addRowOrThrow, isBlankRow, TableFileError } from './table-rows.ts';

const BYTE_ORDER_MARK = '\uFEFF';
const NEEDS_QUOTES = /[",\r\n]|^\s|\s$/;

/**
 * Writes rows as CSV. The text starts with a byte order mark. Without it, spreadsheet programs show names in Malayalam wrongly.
 */
export function toCsv(rows: readonly (readonly string[])[]): string {
  return BYTE_ORDER_MARK + rows.map(row => `${row.map(csvField).join(',')}\r\n`).join('');
}

const csvField = (text: string): string => (NEEDS_QUOTES.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/** Parses CSV text. Pauses regularly to let other requests run, so that a long file doesn't block the back end. */
export async function parseCsv(text: string): Promise<string[][]> {
  const breaks = new BreakTimer();
  const pieces = /"|,|\r\n?|\n|[^",\r\n]+/g;
  if (text.startsWith(BYTE_ORDER_MARK)) pieces.lastIndex = 1;
  const rows: string[][] = [];
  let row: string[] = [];
  let field = '';
  let isQuoted = false;

  const endField = () => {
    row.push(field);
    field = '';
  };
  const endRow = () => {
    endField();
    if (!isBlankRow(row)) addRowOrThrow(rows, row);
    row = [];
  };

  for (let piece = pieces.exec(text)?.[0]; piece !== undefined; piece = pieces.exec(text)?.[0]) {
    if (breaks.due) await breaks.take();
    if (isQuoted) {
      if (piece !== '"') field += piece;
      else if (text[pieces.lastIndex] !== '"') isQuoted = false;
      else {
        field += '"';
        pieces.lastIndex++;
      }
    } else if (piece === '"' && field === '') isQuoted = true;
    else if (piece === ',') endField();
    else if (piece === '\n' || piece.startsWith('\r')) endRow();
    else field += piece;
  }
  if (isQuoted) throw new TableFileError('CSV_UNCLOSED_QUOTE');
  endRow();
  return rows;
}
