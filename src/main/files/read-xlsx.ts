import { removeRoundingError } from './amounts.ts';
import { columnOf } from './columns.ts';
import { convertDayNumberTo1900, findDateStyles } from './day-numbers.ts';
import { addRowOrThrow, isBlankRow, TableFileError } from './table-rows.ts';
import { openArchive, TooLargeError } from './unpack.ts';
import { attributeOf, findFirstElementAttributes, readXml } from './xml.ts';

// Limits for reading a workbook. Its files are compressed, so a small workbook can need more memory than the computer has.
const MAX_UNPACKED_BYTES = 256 * 1024 * 1024;
/**
 * The maximum number of XML tags in all files of the workbook together. It limits how much memory is needed to read the workbook.
 */
const MAX_TAGS = 10_000_000;
const MAX_CELLS = 2_000_000;
/**
 * The maximum number of characters in all cells together. This limit is needed because a workbook stores equal texts only once.
 * So a small file can have a long text in millions of cells.
 */
const MAX_CHARACTERS = 64 * 1024 * 1024;

/**
 * The text for a spreadsheet cell whose formula was never calculated. It can't be mistaken for a price, a day or a short code.
 */
const FORMULA = '=…';
/**
 * In a merged cell, only the first row has the value. The rows below get this text, because it isn't certain that the value
 * applies to them.
 */
const MERGED = '(merged)';

/** Reads the rows of a workbook's first visible sheet as texts. */
export async function readXlsx(bytes: Uint8Array): Promise<string[][]> {
  try {
    const readPart = await openArchive(bytes, MAX_UNPACKED_BYTES, MAX_TAGS);
    const workbook = await readPart('xl/workbook.xml');
    if (workbook === undefined) throw new TableFileError('NOT_A_WORKBOOK');
    const path = await firstSheetPath(workbook, (await readPart('xl/_rels/workbook.xml.rels')) ?? '');
    const sheet = path.startsWith('xl/worksheets/') ? await readPart(path) : undefined;
    if (sheet === undefined) throw new TableFileError('NOT_A_WORKBOOK');
    const shared = await sharedStrings((await readPart('xl/sharedStrings.xml')) ?? '');
    const countsFrom1904 = await isSet(workbook, 'workbookPr', 'date1904');
    return await sheetRows(sheet, {
      shared,
      leavesFormulas: await isSet(workbook, 'calcPr', 'fullCalcOnLoad'),
      laterDays: await findDateStyles((countsFrom1904 && (await readPart('xl/styles.xml'))) || ''),
    });
  } catch (error) {
    if (error instanceof TableFileError) throw error;
    throw new TableFileError(error instanceof TooLargeError ? 'FILE_TOO_BIG' : 'NOT_A_WORKBOOK');
  }
}

async function firstSheetPath(workbook: string, relationships: string): Promise<string> {
  const shown = await findFirstElementAttributes(workbook, 'sheet', sheet => !/hidden/i.test(attributeOf(sheet, 'state') ?? ''));
  const id = attributeOf(shown ?? '', 'id');
  const relationship = await findFirstElementAttributes(relationships, 'Relationship', one => attributeOf(one, 'Id') === id);
  const target = attributeOf(relationship ?? '', 'Target') ?? 'worksheets/sheet1.xml';
  return target.startsWith('/') ? target.slice(1) : `xl/${target.replace(/^\.\//, '')}`;
}

async function isSet(workbook: string, element: string, setting: string): Promise<boolean> {
  return ['1', 'true'].includes(attributeOf((await findFirstElementAttributes(workbook, element)) ?? '', setting) ?? '');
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
      if (strings.length > MAX_CELLS) throw new TableFileError('FILE_TOO_BIG');
      isText = false;
    },
  });
  return strings;
}

/** Information from other parts of the workbook that is needed to read the cells of a sheet. */
interface Surroundings {
  shared: readonly string[];
  /**
   * True if the program that wrote the workbook didn't calculate its formulas. Their values are then 0 until a spreadsheet
   * program opens the workbook.
   */
  leavesFormulas: boolean;
  /**
   * The styles that show dates. Only needed if the workbook counts days from 1904 instead of 1900, because its dates must then be
   * converted.
   */
  laterDays: ReadonlySet<string>;
}

interface Cell {
  column: number;
  type: string;
  isFormula: boolean;
  isLaterDay: boolean;
  /** The content of the cell's `v` element in the workbook's XML, or undefined if it has none. */
  value: string | undefined;
  /** The joined contents of the cell's `t` elements in the workbook's XML. */
  text: string;
}

async function sheetRows(xml: string, { shared, leavesFormulas, laterDays }: Surroundings): Promise<string[][]> {
  const rows: string[][] = [];
  const rowsByNumber = new Map<number, string[]>();
  /**
   * Each key is a column with an array formula, which is one formula that fills many cells. `to` is the last row that the formula
   * fills. `stated` is the last row for which the file contained a cell in this column. If that isn't the current row, the file
   * has left out the cell.
   */
  const filled = new Map<number, { to: number; stated: number }>();
  let row: string[] | undefined;
  let number = 0;
  let cell: Cell | undefined;
  let within = '';
  let cells = 0;
  let characters = 0;

  function count(newCells: number, newCharacters: number): void {
    cells += newCells;
    characters += newCharacters;
    if (cells > MAX_CELLS || characters > MAX_CHARACTERS) throw new TableFileError('FILE_TOO_BIG');
  }

  /** Puts a text into a row, and fills skipped columns with empty texts. */
  function place(row: string[], column: number, text: string): void {
    count(Math.max(0, column + 1 - row.length), text.length);
    while (row.length < column) row.push('');
    row[column] = text;
  }

  /** Notes the cells that an array formula fills. Only the first of these cells contains the formula. */
  function fill(area: string, from: Cell): void {
    const [first = '', last = first] = area.split(':');
    for (let column = from.column; column <= columnOf(last); column++) {
      count(1, 0);
      filled.set(column, { to: rowOf(last), stated: column === from.column ? number : 0 });
    }
  }

  function placeLeftOut(row: string[]): void {
    for (const [column, { to, stated }] of filled) {
      if (stated === number) continue;
      if (number <= to) place(row, column, FORMULA);
      else filled.delete(column);
    }
  }

  /**
   * Marks where a merged cell continues in the rows below its first row. The file lists merged cells after all rows, so these
   * rows have already been read.
   */
  function merge(area: string): void {
    const [first = '', last = ''] = area.split(':');
    for (let below = rowOf(first) + 1; below <= Math.min(rowOf(last), number); below++) {
      count(1, 0); // a harmful file could list a million merged cells, each a million rows high
      const row = rowsByNumber.get(below);
      if (row) place(row, columnOf(first), MERGED);
    }
  }

  await readXml(xml, {
    open(name, attributes) {
      within = name;
      if (name === 'mergeCell') merge(attributeOf(attributes, 'ref') ?? '');
      if (name === 'row') {
        row = [];
        number = Number(attributeOf(attributes, 'r') ?? number + 1);
      }
      if (cell && name === 'f') {
        cell.isFormula = true;
        const area = attributeOf(attributes, 'ref');
        // A formula that several cells share also has a range, but not every cell in it has the formula. Those that have it are
        // found by their own `f` elements.
        if (area && attributeOf(attributes, 't') !== 'shared') fill(area, cell);
      }
      if (cell && name === 'v') cell.value ??= '';
      if (name !== 'c' || !row) return;
      const stated = columnOf(attributeOf(attributes, 'r') ?? '');
      const column = stated < 0 ? row.length : stated;
      const area = filled.get(column);
      if (area) area.stated = number;
      cell = {
        column,
        type: attributeOf(attributes, 't') ?? 'n',
        isFormula: area !== undefined && number <= area.to,
        isLaterDay: laterDays.has(attributeOf(attributes, 's') ?? '0'),
        value: undefined,
        text: '',
      };
    },
    text(text) {
      if (!cell) return;
      if (within === 'v') cell.value = (cell.value ?? '') + text;
      if (within === 't') cell.text += text;
    },
    close(name) {
      within = '';
      if (name === 'c' && row && cell) {
        place(row, cell.column, isLeftOpen(cell, leavesFormulas) ? FORMULA : textOf(cell, shared));
        cell = undefined;
      }
      if (name !== 'row' || !row) return;
      if (!isBlankRow(row)) {
        placeLeftOut(row);
        addRowOrThrow(rows, row);
        rowsByNumber.set(number, row);
      }
      row = undefined;
    },
  });
  return rows;
}

/** The row of a cell such as "B7", counted from 1. */
const rowOf = (ref: string): number => Number(/^[A-Z]+(\d+)$/.exec(ref)?.[1]);

/**
 * Whether a formula was never calculated. The file then contains no value for it. Some programs write 0 instead, and
 * `leavesFormulas` is true for their files.
 */
function isLeftOpen({ type, isFormula, value }: Cell, leavesFormulas: boolean): boolean {
  if (!isFormula) return false;
  if (value === undefined) return true;
  return type === 'n' && (value === '' || (leavesFormulas && Number(value) === 0));
}

function textOf({ type, value = '', text, isLaterDay }: Cell, shared: readonly string[]): string {
  switch (type) {
    case 's':
      return value && (shared[Number(value)] ?? '');
    case 'inlineStr':
      return text;
    case 'b':
      return value === '1' ? 'TRUE' : 'FALSE';
    case 'n':
      return removeRoundingError(isLaterDay ? convertDayNumberTo1900(value) : value);
    default:
      return value;
  }
}
