// The kinds of rows that make up an invoice. A row is never split between pages.
import type { PatientInvoiceItem } from '@orvane/contracts';
import {
  type Align,
  CONTENT_RIGHT,
  CONTENT_WIDTH,
  FONT_SIZE,
  formatPaise,
  HALF_CONTENT_WIDTH,
  lines,
  MARGIN,
  PAGE_MIDDLE_X,
  type PageBox,
  type PageColumn,
  rule,
  text,
} from '../page/index.ts';
import { type PageFont, type TextMeasure, wrapText } from '../text/index.ts';

export const NUMBER_COLUMN: PageColumn = { label: 'No', x: MARGIN, width: 28, align: 'left' };
export const AMOUNT_COLUMN: PageColumn = { label: 'Amount (Rs)', x: CONTENT_RIGHT - 100, width: 100, align: 'right' };
export const ITEM_COLUMN: PageColumn = { label: 'Item', x: 70, width: AMOUNT_COLUMN.x - 76, align: 'left' };
export const PATIENT_INVOICE_COLUMNS = [NUMBER_COLUMN, ITEM_COLUMN, AMOUNT_COLUMN] as const;

/** The left edge of the totals, which are printed in the right half of the page. */
export const LABEL_X = PAGE_MIDDLE_X;
const LABEL_WIDTH = AMOUNT_COLUMN.x - 6 - LABEL_X;

export const SECTION_GAP = 8;
const ROW_GAP = 2;

export interface InvoiceRow {
  height: number;
  /** Returns the row's boxes. `y` is the position of the row's top edge. */
  draw(y: number): PageBox[];
}

export type InvoiceItem = Pick<PatientInvoiceItem, 'name' | 'pricePaise'>;

export interface RowKinds {
  /** A row for a test or package. A long name wraps onto further lines; the number and price stay on the first. */
  itemRow(number: number, item: InvoiceItem): InvoiceRow;
  amountRow(label: string, amount: string | null, font?: PageFont): InvoiceRow;
  wideRow(value: string, font: PageFont, size: number, align?: Align, gap?: number): InvoiceRow;
}

export function makeInvoiceRowBuilders(measure: TextMeasure): RowKinds {
  const heightOf = (lineCount: number, font: PageFont) => Math.max(lineCount, 1) * measure.lineHeight(font, FONT_SIZE) + ROW_GAP;
  const amountAt = (y: number, amount: string, font: PageFont) =>
    text(AMOUNT_COLUMN.x, y, AMOUNT_COLUMN.width, amount, font, FONT_SIZE, AMOUNT_COLUMN.align);
  return {
    itemRow(number, { name, pricePaise }) {
      const wrapped = wrapText(name, ITEM_COLUMN.width, 'regular', FONT_SIZE, measure);
      return {
        height: heightOf(wrapped.length, 'regular'),
        draw: y => [
          text(NUMBER_COLUMN.x, y, NUMBER_COLUMN.width, String(number), 'regular', FONT_SIZE),
          ...lines(wrapped, ITEM_COLUMN.x, y, ITEM_COLUMN.width, 'regular', FONT_SIZE, measure),
          amountAt(y, formatPaise(pricePaise), 'regular'),
        ],
      };
    },
    amountRow(label, amount, font = 'regular') {
      const wrapped = wrapText(label, LABEL_WIDTH, font, FONT_SIZE, measure);
      return {
        height: heightOf(wrapped.length, font),
        draw: y => [
          ...lines(wrapped, LABEL_X, y, LABEL_WIDTH, font, FONT_SIZE, measure),
          ...(amount === null ? [] : [amountAt(y, amount, font)]),
        ],
      };
    },
    wideRow(value, font, size, align = 'left', gap = ROW_GAP) {
      const wrapped = wrapText(value, CONTENT_WIDTH, font, size, measure);
      return {
        height: wrapped.length * measure.lineHeight(font, size) + gap,
        draw: y => lines(wrapped, MARGIN, y, CONTENT_WIDTH, font, size, measure, align),
      };
    },
  };
}

export const ruleRow: InvoiceRow = { height: 4, draw: y => [rule(LABEL_X, y + 1, HALF_CONTENT_WIDTH)] };

export const gapRow = (height: number): InvoiceRow => ({ height, draw: () => [] });
