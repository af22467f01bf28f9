// What every table report is made with: its stamp, its columns, and its amounts in the one form that a spreadsheet can
// read back as numbers.
import {
  fitText,
  TABLE_CELL_MAX,
  TABLE_COLUMN_LABEL_MAX,
  TABLE_HEADING_MAX,
  TABLE_SUBTITLE_MAX,
  type TabularReport,
  type TabularSection,
} from '@orvane/contracts';
import { formatPaise } from '../page/index.ts';

/** What the screen that exports knows of the moment; the back end puts in who asked, and when, itself. */
export interface TableMeta {
  generatedAt: string;
  generatedBy: string;
  labName: string;
  /** The lab's. */
  timeZone?: string;
  /** The days shown, in words; absent for a report of none. */
  period?: string;
}

export type TabularColumn = TabularSection['columns'][number];

export const left = (label: string, weight: number): TabularColumn => ({ label, align: 'left', weight });
export const right = (label: string, weight = 2): TabularColumn => ({ label, align: 'right', weight });

export function section(
  heading: string | null,
  columns: TabularColumn[],
  rows: string[][],
  totals: string[] | null = null,
): TabularSection {
  return { heading, columns, rows, totals };
}

export type Figure = [label: string, value: { paise: number } | { count: number }];

export const ITEM_AND_AMOUNT = [left('Item', 4), right('Amount (Rs)')];

export function figures(heading: string | null, pairs: readonly Figure[]): TabularSection {
  const rows = pairs.map(([label, value]) => [label, 'paise' in value ? formatPaise(value.paise) : String(value.count)]);
  return section(heading, ITEM_AND_AMOUNT, rows);
}

/** An amount in a column that stays empty for nothing. */
export const paiseOrEmpty = (paise: number): string => (paise === 0 ? '' : formatPaise(paise));

/** Joins the texts that say something. */
export function joined(texts: readonly (string | null | undefined)[], separator = ' - '): string {
  return texts.filter(text => text).join(separator);
}

export interface BuiltReport {
  title: string;
  /** The lab's name and the days shown, unless given. */
  subtitle?: string;
  letterhead?: boolean;
  sections: TabularSection[];
}

/** One text above its limit would refuse the whole report, so the long ones are cut here. */
export function build(meta: TableMeta, { title, subtitle, letterhead = false, sections }: BuiltReport): TabularReport {
  const { generatedAt, generatedBy, labName, period } = meta;
  return {
    title,
    subtitle: fitText(subtitle ?? joined([labName, period]), TABLE_SUBTITLE_MAX),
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
