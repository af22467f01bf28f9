// The parts from which every table report is built. Amounts always have the same format, which spreadsheets can read as numbers.
import {
  TABLE_CELL_MAX,
  TABLE_COLUMN_LABEL_MAX,
  TABLE_HEADING_MAX,
  TABLE_SUBTITLE_MAX,
  type TabularReport,
  type TabularSection,
} from '@orvane/contracts';
import { fitText, sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';

/**
 * The facts that a table report shows about itself. The back end sets `generatedAt` and `generatedBy`, and the screen that
 * exports the report sets the other fields.
 */
export interface TableMeta {
  generatedAt: string;
  generatedBy: string;
  labName: string;
  timeZone?: string;
  /** The days that the report covers, in words; left out if the report isn't about a period. */
  period?: string;
}

type Heading = TabularSection['columns'][number];

export interface Column<Row> extends Heading {
  textOf(row: Row): string;
}

/** A column that also has a cell in the table's totals row. */
export interface SummedColumn<Row> extends Column<Row> {
  totalOf(rows: readonly Row[]): string;
}

interface TextColumn {
  <Row>(label: string, weight: number, textOf: (row: Row) => string): Column<Row>;
  <Row>(label: string, weight: number, textOf: (row: Row) => string, total: string): SummedColumn<Row>;
}

const textColumn =
  (align: Heading['align']): TextColumn =>
  <Row>(label: string, weight: number, textOf: (row: Row) => string, total = ''): SummedColumn<Row> => ({
    label,
    align,
    weight,
    textOf,
    totalOf: () => total,
  });

export const left = textColumn('left');
export const right = textColumn('right');

export function amount<Row>(label: string, paiseOf: (row: Row) => number): SummedColumn<Row> {
  const textOf = (row: Row) => formatPaise(paiseOf(row));
  return { label: `${label} (Rs)`, align: 'right', weight: 2, textOf, totalOf: rows => formatPaise(sum(rows, paiseOf)) };
}

export function count<Row>(label: string, countOf: (row: Row) => number, weight = 1): SummedColumn<Row> {
  const textOf = (row: Row) => String(countOf(row));
  return { label, align: 'right', weight, textOf, totalOf: rows => String(sum(rows, countOf)) };
}

/** Builds a table without a totals row. */
export function section<Row>(
  heading: string | null,
  rows: readonly Row[],
  columns: readonly Column<NoInfer<Row>>[],
): TabularSection {
  return {
    heading,
    columns: columns.map(({ label, align, weight }) => ({ label, align, weight })),
    rows: rows.map(row => columns.map(column => column.textOf(row))),
    totals: null,
  };
}

export function summedSection<Row>(
  heading: string | null,
  rows: readonly Row[],
  columns: readonly SummedColumn<NoInfer<Row>>[],
): TabularSection {
  return { ...section(heading, rows, columns), totals: columns.map(column => column.totalOf(rows)) };
}

export type Figure = [label: string, value: { paise: number } | { count: number }];

export function figures(heading: string | null, pairs: readonly Figure[]): TabularSection {
  return section(heading, pairs, [
    left('Item', 4, ([label]) => label),
    right('Amount (Rs)', 2, ([, value]) => ('paise' in value ? formatPaise(value.paise) : String(value.count))),
  ]);
}

export const paiseOrEmpty = (paise: number): string => (paise === 0 ? '' : formatPaise(paise));

export function joinTexts(texts: readonly (string | null | undefined)[], separator = ' - '): string {
  return texts.filter(text => text).join(separator);
}

export interface BuiltReport {
  title: string;
  /** The text below the title. By default it is the lab's name, the period and the note. */
  subtitle?: string;
  /** Explains the figures, such as what they leave out. Keep it short, because long subtitles are cut off. */
  note?: string | undefined;
  letterhead?: boolean;
  sections: TabularSection[];
}

/** Builds a table report. Long texts are cut, since a single text above its limit would make the whole report invalid. */
export function build(meta: TableMeta, { title, note, subtitle, letterhead = false, sections }: BuiltReport): TabularReport {
  const { generatedAt, generatedBy, labName, period } = meta;
  return {
    title,
    subtitle: fitText(subtitle ?? joinTexts([labName, period, note]), TABLE_SUBTITLE_MAX),
    generatedAt,
    generatedBy,
    letterhead,
    sections: sections.map(({ heading, columns, rows, totals }) => ({
      heading: heading && fitText(heading, TABLE_HEADING_MAX),
      columns: columns.map(column => ({ ...column, label: fitText(column.label, TABLE_COLUMN_LABEL_MAX) })),
      rows: rows.map(fitCells),
      totals: totals && fitCells(totals),
    })),
  };
}

const fitCells = (cells: readonly string[]): string[] => cells.map(cell => fitText(cell, TABLE_CELL_MAX));
