// Where a table's columns stand. Their weights decide, unless a column would have to break a word: an amount on two lines
// reads as another amount.
import type { TabularSection } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { CONTENT_WIDTH, FONT_SIZE, MARGIN, type PageColumn } from '../page/index.ts';
import type { PageFont, TextMeasure } from '../text/index.ts';

/** Space on each side of a cell's text. */
export const CELL_PADDING = 3;

/** The smallest type that a text is set in to keep its words whole. */
const SMALLEST_SIZE = 6;

/** What a column of texts keeps of its longest word's width when words must break. */
const BROKEN_SHARE = 1 / 3;

/** A longer word is broken after all, before it crowds out the other columns. */
const LONGEST_WORD = 24;

/** Widths are sums, and a sum may come out a little short of the word it was made for. */
const ROUNDING = 0.001;

/** Shares the content's width out by weight. A column whose share lies below its least width gets that instead. */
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
    // What they take leaves the others less, so those are looked at again.
    for (const index of found) short.add(index);
  }
}

/** The columns, and the type size of their cells: smaller than usual only where the longest words fill more than the page. */
export function fitColumns(section: TabularSection, measure: TextMeasure): { columns: PageColumn[]; size: number } {
  const words = longestWords(section, measure);
  const size = sizeFor(words);
  if (size >= SMALLEST_SIZE) return { columns: placeColumns(section, leastWidths(words, size)), size };
  // Names and reasons may break then. An amount never does, however small it must be.
  const amounts = words.map((width, index) => (section.columns[index]?.align === 'right' ? width : width * BROKEN_SHARE));
  const smallest = Math.min(SMALLEST_SIZE, sizeFor(amounts));
  return { columns: placeColumns(section, leastWidths(amounts, smallest)), size: smallest };
}

/** The largest type size at which columns hold words of these widths, which are those at the usual size. */
function sizeFor(words: readonly number[]): number {
  const room = CONTENT_WIDTH - words.length * (2 * CELL_PADDING + ROUNDING);
  return Math.min(FONT_SIZE, (FONT_SIZE * room) / sum(words, width => width));
}

const leastWidths = (words: readonly number[], size: number): number[] =>
  words.map(width => (width * size) / FONT_SIZE + 2 * CELL_PADDING + ROUNDING);

/** By column, at the usual size. */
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
