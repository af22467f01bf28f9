// The lab's prices and its outlabs' rates as spreadsheet files: the table that is saved, and the rows that a file gives back.
import type { PriceListRequest, RateListRequest } from '@orvane/contracts';
import { DAY_MS, daysInMonth, fitText, isoDay, utcMs } from '@orvane/domain';
import type { ListedCatalogTest, TableFile } from '@orvane/requests';
import { parseRupees } from '../../words/money-text.ts';

export type ListFormat = TableFile['format'];

/** Never grouped and always with two decimals, so that every spreadsheet reads a number. */
export const rupeesText = (paise: number): string => (paise / 100).toFixed(2);

const left = (label: string) => ({ label, align: 'left' as const });
const right = (label: string) => ({ label, align: 'right' as const });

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

/** A header cell as what it names: "Price (₹)" and "price_rupees" are both "price". */
export const keyOf = (cell: string): string =>
  cell
    .trim()
    .toLowerCase()
    .replace(/\(₹\)|₹|rupees?|rs\.?/g, '')
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');

/** In paise; null for a cell that is no amount. A file saved in the Windows character set holds "?" for "₹". */
export const rupeesOf = (cell: string): number | null => parseRupees(cell.replace(/[₹\s]/g, '').replace(/^(\?|rs\.?)/i, ''));

/** A day however a spreadsheet writes it; a blank cell is today, null is no day. */
export function dayOf(cell: string, today: string): string | null {
  const text = cell.trim();
  if (text === '') return today;
  // Days since the spreadsheets' own beginning.
  if (/^\d{5}$/.test(text)) return new Date(utcMs(1899, 12, 30) + Number(text) * DAY_MS).toISOString().slice(0, 10);
  const [, year, month, day] = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text) ?? [];
  if (year) return realDay(Number(year), Number(month), Number(day));
  const [, dayFirst, monthNext, yearLast] = /^(\d{1,2})[-/.](\d{1,2})[-/.](\d{4})$/.exec(text) ?? [];
  return yearLast ? realDay(Number(yearLast), Number(monthNext), Number(dayFirst)) : null;
}

const realDay = (year: number, month: number, day: number): string | null =>
  month >= 1 && month <= 12 && day >= 1 && day <= daysInMonth(year, month) ? isoDay({ year, month, day }) : null;

/** The file's own name of a column, and the header keys that name it. */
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

/** Where each wanted column stands, or the names of those that the header lacks. */
export function findColumns<Name extends string>(
  header: readonly string[],
  wanted: Record<Name, WantedColumn>,
): { at: (name: Name) => number } | { missing: string[] } {
  const keys = header.map(keyOf);
  const names = Object.keys(wanted) as Name[];
  // Sought once, not for each row: a header can have millions of cells.
  const places = new Map(names.map(name => [name, keys.findIndex(key => wanted[name].keys.includes(key))]));
  const missing = names.filter(name => places.get(name) === -1).map(name => wanted[name].name);
  return missing.length > 0 ? { missing } : { at: name => places.get(name) ?? -1 };
}

/** A row that the file got wrong; the header is row 1. */
export type FileProblem = { row: number; words: string };

export type ReadList<Row> = { missing: string[] } | { rows: Row[]; problems: FileProblem[] };

/** Of a cell; a short code has 30 letters at most. Thousands of rows can hold one endless text, and each problem quotes its own. */
const MOST_LETTERS = 200;

/** Reads each row under the header to what is sent, or to the words that refuse it. */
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
    // What is cut ends in "…", and so is no amount, day or name that the lab has.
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
