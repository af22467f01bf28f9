// Writes the lab's prices and its outside labs' rates to spreadsheet files, and reads such files back.
import type { PriceListRequest, RateListRequest } from '@orvane/contracts';
import { DAY_MS, daysInMonth, fitText, isoDay, utcMs } from '@orvane/domain';
import type { ListedCatalogTest, TableFile } from '@orvane/requests';
import { parseRupees } from '../../words/money-text.ts';

export type ListFormat = TableFile['format'];

/**
 * Formats an amount with two decimals and without thousands separators, so that every spreadsheet program reads it as a number.
 */
export const rupeesText = (paise: number): string => (paise / 100).toFixed(2);

const left = (label: string) => ({ label, align: 'left' as const });
const right = (label: string) => ({ label, align: 'right' as const });

/** Builds the lab's price list as a spreadsheet file. */
export function priceListOut(
  tests: readonly ListedCatalogTest[],
  departments: ReadonlyMap<string, string>,
  format: ListFormat,
  today: string,
): TableFile {
  return {
    fileName: `Prices ${today}`,
    format,
    columns: [left('short_code'), left('name'), left('department'), right('price_rupees'), left('runs_at'), left('active')],
    rows: tests
      .toSorted((a, b) => a.content.shortCode.localeCompare(b.content.shortCode))
      .map(({ content, pricePaise, defaultSourceName, active }) => [
        content.shortCode,
        content.name,
        departments.get(content.departmentCode) ?? content.departmentCode,
        rupeesText(pricePaise),
        defaultSourceName ?? '',
        active ? 'Yes' : 'No',
      ]),
  };
}

type RateLine = {
  shortCode: string;
  testName: string;
  outlab: string;
  costPaise: number | null;
  fromDay: string | null;
};

/** Builds the list of the outside labs' rates as a spreadsheet file. */
export function rateListOut(lines: readonly RateLine[], format: ListFormat, today: string): TableFile {
  return {
    fileName: `Outlab rates ${today}`,
    format,
    columns: [left('short_code'), left('name'), left('outlab'), right('they_charge_rupees'), left('from_day')],
    rows: lines
      .toSorted((a, b) => a.shortCode.localeCompare(b.shortCode) || a.outlab.localeCompare(b.outlab))
      .map(({ shortCode, testName, outlab, costPaise, fromDay }) => [
        shortCode,
        testName,
        outlab,
        costPaise === null ? '' : rupeesText(costPaise),
        fromDay ?? '',
      ]),
  };
}

/** Turns a column header into a key: "Price (₹)" and "price_rupees" both become "price". */
export const keyOf = (cell: string): string =>
  cell
    .trim()
    .toLowerCase()
    .replace(/\(₹\)|₹|rupees?|rs\.?/g, '')
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');

/**
 * Returns the amount in paise, or null if the cell has no valid amount. Files saved in the Windows character set have "?" in
 * place of "₹".
 */
export const rupeesOf = (cell: string): number | null => parseRupees(cell.replace(/[₹\s]/g, '').replace(/^(\?|rs\.?)/i, ''));

/** Returns the cell's date as YYYY-MM-DD, today for a blank cell, or null if it isn't a date. */
export function dayOf(cell: string, today: string): string | null {
  const text = cell.trim();
  if (text === '') return today;
  // Spreadsheets store a date as the number of days since 30 December 1899.
  if (/^\d{5}$/.test(text)) return new Date(utcMs(1899, 12, 30) + Number(text) * DAY_MS).toISOString().slice(0, 10);
  const [, year, month, day] = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text) ?? [];
  if (year) return realDay(Number(year), Number(month), Number(day));
  const [, dayFirst, monthNext, yearLast] = /^(\d{1,2})[-/.](\d{1,2})[-/.](\d{4})$/.exec(text) ?? [];
  return yearLast ? realDay(Number(yearLast), Number(monthNext), Number(dayFirst)) : null;
}

const realDay = (year: number, month: number, day: number): string | null =>
  month >= 1 && month <= 12 && day >= 1 && day <= daysInMonth(year, month) ? isoDay({ year, month, day }) : null;

/**
 * `name` is the column's name in exported files. `keys` are the names that are accepted in an imported file, in the form that
 * `keyOf` returns.
 */
type WantedColumn = { name: string; keys: readonly string[] };

const SHORT_CODE = { name: 'short_code', keys: ['short_code', 'shortcode', 'code'] };

export const PRICE_COLUMNS = {
  shortCode: SHORT_CODE,
  price: { name: 'price_rupees', keys: ['price', 'new_price'] },
};

export const RATE_COLUMNS = {
  shortCode: SHORT_CODE,
  outlab: { name: 'outlab', keys: ['outlab', 'outlab_name', 'lab'] },
  charge: { name: 'they_charge_rupees', keys: ['they_charge', 'cost', 'rate', 'charge'] },
  day: { name: 'from_day', keys: ['from_day', 'from', 'from_date', 'starts'] },
};

/** Returns a function that gives the index of each wanted column. If columns are missing in the header, returns their names. */
export function findColumns<Name extends string>(
  header: readonly string[],
  wanted: Record<Name, WantedColumn>,
): { at: (name: Name) => number } | { missing: string[] } {
  const keys = header.map(keyOf);
  const names = Object.keys(wanted) as Name[];
  // The columns are found only once, and not again for every row, because the header of a damaged file can have millions of
  // cells.
  const places = new Map(names.map(name => [name, keys.findIndex(key => wanted[name].keys.includes(key))]));
  const missing = names.filter(name => places.get(name) === -1).map(name => wanted[name].name);
  return missing.length > 0 ? { missing } : { at: name => places.get(name) ?? -1 };
}

/** An error in a row of the file. The header is row 1. */
export type FileProblem = { row: number; words: string };

export type ReadList<Row> = { missing: string[] } | { rows: Row[]; problems: FileProblem[] };

/**
 * The maximum length of a cell's text in an imported file. Longer texts are never valid, so they are cut to keep the error
 * messages short.
 */
const MOST_LETTERS = 200;

/** Converts each row below the header with `read`, which returns the row to send or an error message. */
function readList<Name extends string, Row extends object>(
  [header = [], ...lines]: readonly (readonly string[])[],
  wanted: Record<Name, WantedColumn>,
  read: (cell: (name: Name) => string) => Row | string,
): ReadList<Row> {
  const found = findColumns(header, wanted);
  if ('missing' in found) return found;
  const rows: Row[] = [];
  const problems: FileProblem[] = [];
  for (const [index, line] of lines.entries()) {
    // A text that was cut ends in "…", so that `read` can't accept it as a valid amount, date or name.
    const answer = read(name => fitText((line[found.at(name)] ?? '').trim(), MOST_LETTERS));
    if (typeof answer === 'string') problems.push({ row: index + 2, words: answer });
    else rows.push(answer);
  }
  return { rows, problems };
}

export type PriceRow = PriceListRequest['rows'][number];
export type RateRow = RateListRequest['rows'][number];

export const priceRowsIn = (rows: readonly (readonly string[])[]): ReadList<PriceRow> =>
  readList(rows, PRICE_COLUMNS, cell => {
    const shortCode = cell('shortCode');
    if (shortCode === '') return 'No short code.';
    const pricePaise = rupeesOf(cell('price'));
    return pricePaise === null ? `${shortCode}: the price is not an amount in rupees.` : { shortCode, pricePaise };
  });

/** Reads the rows of an imported list of outside labs' rates. */
export const rateRowsIn = (rows: readonly (readonly string[])[], today: string): ReadList<RateRow> =>
  readList(rows, RATE_COLUMNS, cell => {
    const shortCode = cell('shortCode');
    const outlab = cell('outlab');
    if (shortCode === '' || outlab === '') return 'A short code and an outlab are needed.';
    const costPaise = rupeesOf(cell('charge'));
    if (costPaise === null) return `${shortCode} at ${outlab}: what they charge is not an amount in rupees.`;
    const fromDay = dayOf(cell('day'), today);
    return fromDay === null
      ? `${shortCode} at ${outlab}: the day is not a date, such as 2026-11-25.`
      : { shortCode, outlab, costPaise, fromDay };
  });
