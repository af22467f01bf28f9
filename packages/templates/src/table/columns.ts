// Calculates the widths of a table's columns. They follow the columns' weights, unless a word would have to be broken: an amount
// on two lines could be misread.
import type { TabularSection } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { CONTENT_WIDTH, FONT_SIZE, MARGIN, type PageColumn } from '../page/index.ts';
import type { PageFont, TextMeasure } from '../text/index.ts';

/** The space on each side of a cell's text, in points. */
export const CELL_PADDING = 3;

/**
 * The font is made smaller, down to this size, so that words don't have to be split. It becomes even smaller only if amounts
 * wouldn't fit otherwise, because amounts are never split.
 */
const SMALLEST_SIZE = 6;

/** If a long word is broken over several lines, its column still gets at least this share of the word's width. */
const BROKEN_SHARE = 1 / 3;

/**
 * Words with more characters than this may be split over several lines, since they would take too much width from the other
 * columns.
 */
const LONGEST_WORD = 24;

/** A tolerance in points. Due to rounding errors, a column could otherwise be slightly too narrow for its longest word. */
const ROUNDING = 0.001;

/** Divides the page's width among the columns by weight. `least` holds the minimum width of each column. */
export function placeColumns({ columns }: Pick<TabularSection, 'columns'>, least: readonly number[] = []): PageColumn[] {
  const weights = columns.map(({ weight }) => weight);
  const widths = shareWidth(weights, least);
  let x = MARGIN;
  return columns.map(({ label, align }, index) => {
    const column = { label, align, x, width: widths[index] ?? 0 };
    x += column.width;
    return column;
  });
}

function shareWidth(weights: readonly number[], least: readonly number[]): number[] {
  const leastOf = (index: number) => least[index] ?? 0;
  const short = new Set<number>();
  for (;;) {
    let room = CONTENT_WIDTH;
    let shares = 0;
    weights.forEach((weight, index) => {
      if (short.has(index)) room -= leastOf(index);
      else shares += weight;
    });
    const widths = weights.map((weight, index) => (short.has(index) ? leastOf(index) : (room * weight) / shares));
    const found = widths.flatMap((width, index) => (width < leastOf(index) ? [index] : []));
    if (found.length === 0) return widths;
    // The columns in `found` are too narrow and get their minimum width. The other columns then have less room and are checked
    // again.
    for (const index of found) short.add(index);
  }
}

/**
 * Calculates the columns and the font size of their cells. The font is smaller than usual only if the longest words don't fit on
 * the page.
 */
export function fitColumns(section: TabularSection, measure: TextMeasure): { columns: PageColumn[]; size: number } {
  const words = longestWords(section, measure);
  const size = sizeFor(words);
  if (size >= SMALLEST_SIZE) return { columns: placeColumns(section, leastWidths(words, size)), size };
  // If the longest words don't fit even in a small font, words in text columns may be split. Amounts stay whole, however small
  // the font becomes.
  const amounts = words.map((width, index) => (section.columns[index]?.align === 'right' ? width : width * BROKEN_SHARE));
  const smallest = Math.min(SMALLEST_SIZE, sizeFor(amounts));
  return { columns: placeColumns(section, leastWidths(amounts, smallest)), size: smallest };
}

/**
 * Returns the largest font size at which all columns fit, but at most `FONT_SIZE`. `words` holds the text width that each column
 * needs at `FONT_SIZE`.
 */
function sizeFor(words: readonly number[]): number {
  const room = CONTENT_WIDTH - words.length * (2 * CELL_PADDING + ROUNDING);
  return Math.min(FONT_SIZE, (FONT_SIZE * room) / sum(words, width => width));
}

const leastWidths = (words: readonly number[], size: number): number[] =>
  words.map(width => (width * size) / FONT_SIZE + 2 * CELL_PADDING + ROUNDING);

/** The width of the longest word in each column, at the usual font size. */
function longestWords({ columns, rows, totals }: TabularSection, measure: TextMeasure): number[] {
  const longest = columns.map(() => 0);
  const look = (cells: readonly string[], font: PageFont) => {
    cells.forEach((cell, index) => {
      for (const word of cell.split(/[ \n]/)) {
        if (word.length > LONGEST_WORD) continue;
        longest[index] = Math.max(longest[index] ?? 0, measure.textWidth(word, font, FONT_SIZE));
      }
    });
  };
  look(
    columns.map(({ label }) => label),
    'bold',
  );
  for (const row of rows) look(row, 'regular');
  if (totals) look(totals, 'bold');
  return longest;
}
