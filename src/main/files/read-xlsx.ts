import { storedNumber } from './amounts.ts';
import { columnOf } from './columns.ts';
import { isBlankRow, MAX_TABLE_ROWS, TableFileError } from './table-rows.ts';
import { openArchive, TooLargeError } from './unpack.ts';
import { attributeOf, attributesIn, readXml } from './xml.ts';

// A price list can come from anywhere, and a small file can ask for more than this computer has.
const MAX_UNPACKED_BYTES = 256 * 1024 * 1024;
const MAX_CELLS = 2_000_000;
/** One shared text may stand in millions of cells. */
const MAX_CHARACTERS = 64 * 1024 * 1024;

/** The rows of a workbook's first sheet, as texts. */
export async function readXlsx(bytes: Uint8Array): Promise<string[][]> {
  try {
    const readPart = await openArchive(bytes, MAX_UNPACKED_BYTES);
    const workbook = await readPart('xl/workbook.xml');
    if (workbook === undefined) throw new TableFileError('NOT_A_WORKBOOK');
    const path = await firstSheetPath(workbook, (await readPart('xl/_rels/workbook.xml.rels')) ?? '');
    const sheet = path.startsWith('xl/worksheets/') ? await readPart(path) : undefined;
    if (sheet === undefined) throw new TableFileError('NOT_A_WORKBOOK');
    return await sheetRows(sheet, await sharedStrings((await readPart('xl/sharedStrings.xml')) ?? ''));
  } catch (error) {
    if (error instanceof TableFileError) throw error;
    throw new TableFileError(error instanceof TooLargeError ? 'FILE_TOO_BIG' : 'NOT_A_WORKBOOK');
  }
}

async function firstSheetPath(workbook: string, relationships: string): Promise<string> {
  const id = attributeOf((await attributesIn(workbook, 'sheet'))[0] ?? '', 'id');
  const relationship = (await attributesIn(relationships, 'Relationship')).find(
    attributes => attributeOf(attributes, 'Id') === id,
  );
  const target = attributeOf(relationship ?? '', 'Target') ?? 'worksheets/sheet1.xml';
  return target.startsWith('/') ? target.slice(1) : `xl/${target.replace(/^\.\//, '')}`;
}

async function sharedStrings(xml: string): Promise<string[]> {
  const strings: string[] = [];
  let string = '';
  let isText = false;
  await readXml(xml, {
    open(name) {
      if (name === 'si') string = '';
      isText = name === 't';
    },
    text(text) {
      if (isText) string += text;
    },
    close(name) {
      if (name === 'si') strings.push(string);
      isText = false;
    },
  });
  return strings;
}

interface Cell {
  column: number;
  type: string;
  /** What stands in its `v` element, if it has one. */
  value: string | undefined;
  /** What stands in its `t` elements. */
  text: string;
}

async function sheetRows(xml: string, shared: readonly string[]): Promise<string[][]> {
  const rows: string[][] = [];
  let row: string[] | undefined;
  let cell: Cell | undefined;
  let within = '';
  let cells = 0;
  let characters = 0;

  /** Empty cells stand for the positions that a row skips. */
  function place(row: string[], column: number, text: string): void {
    cells += Math.max(0, column + 1 - row.length);
    characters += text.length;
    if (cells > MAX_CELLS || characters > MAX_CHARACTERS) throw new TableFileError('FILE_TOO_BIG');
    while (row.length < column) row.push('');
    row[column] = text;
  }

  await readXml(xml, {
    open(name, attributes) {
      within = name;
      if (name === 'row') row = [];
      if (name !== 'c' || !row) return;
      const column = columnOf(attributeOf(attributes, 'r') ?? '');
      cell = { column: column < 0 ? row.length : column, type: attributeOf(attributes, 't') ?? 'n', value: undefined, text: '' };
    },
    text(text) {
      if (!cell) return;
      if (within === 'v') cell.value = (cell.value ?? '') + text;
      if (within === 't') cell.text += text;
    },
    close(name) {
      within = '';
      if (name === 'c' && row && cell) {
        place(row, cell.column, textOf(cell, shared));
        cell = undefined;
      }
      if (name !== 'row' || !row) return;
      if (!isBlankRow(row)) rows.push(row);
      if (rows.length > MAX_TABLE_ROWS) throw new TableFileError('TOO_MANY_ROWS');
      row = undefined;
    },
  });
  return rows;
}

function textOf({ type, value, text }: Cell, shared: readonly string[]): string {
  switch (type) {
    case 's':
      return (value && shared[Number(value)]) ?? '';
    case 'inlineStr':
      return text;
    case 'b':
      return value === '1' ? 'TRUE' : 'FALSE';
    case 'n':
      return storedNumber(value ?? '');
    default:
      return value ?? '';
  }
}
