// Measures the rows of a table. Each row is measured once, and can then be drawn on any page.
import type { TabularSection } from '@orvane/contracts';
import { FONT_SIZE, lines, type PageBox, type PageColumn } from '../page/index.ts';
import { type PageFont, type TextMeasure, wrapText } from '../text/index.ts';
import { CELL_PADDING, fitColumns, placeColumns } from './columns.ts';

export const ROW_GAP = 2;

export interface RowBlock {
  height: number;
  /** Whether a column is too narrow for one of its words. */
  breaksWord: boolean;
  marksAt(y: number): PageBox[];
}

export function rowBlock(
  cells: readonly string[],
  columns: readonly PageColumn[],
  font: PageFont,
  measure: TextMeasure,
  size = FONT_SIZE,
): RowBlock {
  let most = 1;
  let breaksWord = false;
  const wrapped = columns.map(({ x, width, align }, index) => {
    const cell = cells[index] ?? '';
    const inner = width - 2 * CELL_PADDING;
    const wrappedLines = wrapText(cell, inner, font, size, measure);
    most = Math.max(most, wrappedLines.length);
    breaksWord ||= wrappedLines.length > 1 && wordsOf(wrappedLines.join(' ')) !== wordsOf(cell);
    return { x: x + CELL_PADDING, width: inner, align, lines: wrappedLines };
  });
  return {
    height: most * measure.lineHeight(font, size) + ROW_GAP,
    breaksWord,
    marksAt: y => wrapped.flatMap(cell => lines(cell.lines, cell.x, y, cell.width, font, size, measure, cell.align)),
  };
}

/** A text with single spaces between its words, so that wrapped and unwrapped texts can be compared. */
const wordsOf = (text: string): string => text.replace(/[ \n]+/g, ' ').trim();

export interface SectionBlocks {
  header: RowBlock;
  rows: RowBlock[];
  totals: RowBlock | null;
}

export function sectionBlocks(section: TabularSection, measure: TextMeasure): SectionBlocks {
  const blocksIn = (columns: readonly PageColumn[], size: number): SectionBlocks => {
    const block = (cells: readonly string[], font: PageFont) => rowBlock(cells, columns, font, measure, size);
    return {
      header: block(
        columns.map(({ label }) => label),
        'bold',
      ),
      rows: section.rows.map(cells => block(cells, 'regular')),
      totals: section.totals && block(section.totals, 'bold'),
    };
  };

  const blocks = blocksIn(placeColumns(section), FONT_SIZE);
  const isWhole = [blocks.header, ...blocks.rows, blocks.totals].every(block => !block?.breaksWord);
  if (isWhole) return blocks;
  const { columns, size } = fitColumns(section, measure);
  return blocksIn(columns, size);
}
