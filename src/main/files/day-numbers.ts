// Workbooks store dates as numbers of days since 1900 or 1904. Only a cell's style shows that a number is a date.
import { attributeOf, readXml } from './xml.ts';

const DAYS_FROM_1900_TO_1904 = 1462;
/** Workbooks with more cell styles than this are refused. Spreadsheet programs write at most 65,490. */
const MAX_STYLES = 100_000;

/**
 * Some workbooks store a date as the number of days since 1904. Converts that number to the usual one, which counts from 1900.
 */
export const convertDayNumberTo1900 = (value: string): string =>
  /^\d+(\.\d+)?$/.test(value) ? String(Number(value) + DAYS_FROM_1900_TO_1904) : value;

/** The indexes of the cell styles that show a number as a date. */
export async function findDateStyles(styles: string): Promise<ReadonlySet<string>> {
  /** Maps the id of each custom number format to whether the format shows a date. */
  const formats = new Map<string, boolean>();
  const found = new Set<string>();
  let next: number | undefined;
  await readXml(styles, {
    open(name, attributes) {
      if (formats.size + (next ?? 0) > MAX_STYLES) throw new Error('The workbook has more styles than any program writes');
      const format = attributeOf(attributes, 'numFmtId') ?? '';
      if (name === 'numFmt') formats.set(format, showsDay(attributeOf(attributes, 'formatCode') ?? ''));
      if (name === 'cellXfs') next = 0;
      if (name !== 'xf' || next === undefined) return;
      if (formats.get(format) ?? isDayFormat(Number(format))) found.add(String(next));
      next++;
    },
    close(name) {
      if (name === 'cellXfs') next = undefined;
    },
  });
  return found;
}

/** Whether the built-in number format with this id shows a date. ECMA-376 defines the same ids for all workbooks. */
const isDayFormat = (id: number): boolean =>
  (id >= 14 && id <= 17) || id === 22 || (id >= 27 && id <= 36) || (id >= 50 && id <= 58);

/**
 * Whether a spreadsheet's custom number format shows a date. Quoted text, escaped characters, colours and conditions are ignored.
 */
const showsDay = (code: string): boolean => /[dy]/i.test(code.replace(/"[^"]*"|\\.|\[[^[\]]*\]/g, ''));
