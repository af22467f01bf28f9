// Days as a workbook keeps them: numbers, counted from 1900 or from 1904, that only their style tells from others.
import { attributeOf, readXml } from './xml.ts';

const DAYS_FROM_1900_TO_1904 = 1462;
/** Spreadsheet programs stop at 65,490. */
const MAX_STYLES = 100_000;

/** A day number as workbooks that count from 1900 have it. */
export const countedFrom1900 = (value: string): string =>
  /^\d+(\.\d+)?$/.test(value) ? String(Number(value) + DAYS_FROM_1900_TO_1904) : value;

/** The styles that show a number as a day, as cells name them. */
export async function dayStyles(styles: string): Promise<ReadonlySet<string>> {
  /** Whether each of the workbook's own formats shows a day. */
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

/** Formats without a code are the same in every workbook; ECMA-376 numbers them. */
const isDayFormat = (id: number): boolean =>
  (id >= 14 && id <= 17) || id === 22 || (id >= 27 && id <= 36) || (id >= 50 && id <= 58);

/** Words, single signs, and colours or conditions mean no part of a day. */
const showsDay = (code: string): boolean => /[dy]/i.test(code.replace(/"[^"]*"|\\.|\[[^[\]]*\]/g, ''));
