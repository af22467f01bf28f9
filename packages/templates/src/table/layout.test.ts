/*
 * Lays out small reports with a simple text measure and checks where the texts and rules land on
 * the pages. Because the measure is plain arithmetic, the expected positions and widths can be
 * worked out by hand. Most tests go through `layoutTabular` and read the resulting boxes with
 * `textsOf`, `wordsOf` and `topOf`; the last two call `placeColumns` and `rowBlock` directly. The
 * cases cover page breaks, the space for a letterhead, and columns too narrow for their contents.
 */
import type { TabularReport, TabularSection } from '@orvane/contracts';
import { describe, expect, it } from 'vitest';
import type { LaidOutPage, PlainLetterhead, TextBox } from '../page/index.ts';
import type { TextMeasure } from '../text/index.ts';
import { placeColumns } from './columns.ts';
import { layoutTabular } from './layout.ts';
import { rowBlock } from './rows.ts';

/**
 * A simple text measure: every character is half as wide as it is high. A line of size 9 is 10 high, so a row of one line is 12
 * high.
 */
const measure: TextMeasure = {
  // At size 9 a character is 4.5 wide, so "12,34,567.00" with its 12 characters takes 54.
  textWidth: (text, _font, size) => (text.length * size) / 2,
  lineHeight: (_font, size) => size + 1,
};

type Columns = TabularSection['columns'];

const left = (label: string, weight: number): Columns[number] => ({ label, align: 'left', weight });
const right = (label: string, weight = 2): Columns[number] => ({ label, align: 'right', weight });

function section(heading: string | null, columns: Columns, rows: string[][], totals: string[] | null = null): TabularSection {
  return { heading, columns, rows, totals };
}

const columns = [left('Test', 4), right('Amount')];
/**
 * Numbered from 1, so a test can see that no row is lost, repeated or moved across pages.
 */
const rows = (count: number) => Array.from({ length: count }, (_, index) => [`row ${index + 1}`, '1.00']);

const reportOf = (sections: TabularSection[], fields: Partial<TabularReport> = {}): TabularReport => ({
  title: 'Day book',
  subtitle: 'Nov 2026',
  generatedAt: '2026-11-08T09:35:00Z',
  generatedBy: 'Anu',
  letterhead: false,
  sections,
  ...fields,
});

const words = { labName: 'City Lab', addressLines: [], phone: '', email: '', registrationNumber: '', footerText: 'Thank you' };
const letterhead: PlainLetterhead = { letterhead: words, hasLogo: true, headerAssetId: null, footerAssetId: null };

const layout = (report: TabularReport, letterheadSpace: 'print' | 'blank' = 'print') =>
  layoutTabular(report, measure, { letterheadSpace, letterhead });

/**
 * Keeps the order in which the boxes were laid out. The page number comes first on every page,
 * which is why several tests skip or read index 0.
 */
const textsOf = ({ boxes }: LaidOutPage): TextBox[] => boxes.filter(box => box.kind === 'text');
const wordsOf = (page: LaidOutPage): string[] => textsOf(page).map(({ text }) => text);
/**
 * Finds the first text that matches exactly. Undefined means that the page or the text is absent.
 */
const topOf = (page: LaidOutPage | undefined, words: string) => page && textsOf(page).find(({ text }) => text === words)?.y;

describe('a table report', () => {
  it('begins with its title, and the parts below it have fixed distances', () => {
    const [page, ...more] = layout(reportOf([section('Tests', columns, [['a', '1.00']], ['Total', '1.00'])]));
    expect(more).toEqual([]);
    // The page number is first in the list although it stands at the foot of the page. The time
    // 09:35 UTC is printed as 3:05 pm, five and a half hours later.
    expect(page && textsOf(page).map(({ text, y, font }) => [text, y, font])).toEqual([
      ['Page 1 of 1', 752.89, 'regular'],
      ['Day book', 36, 'bold'],
      ['Nov 2026', 51, 'regular'],
      ['Made on 08-Nov-2026 3:05 pm by Anu', 61, 'regular'],
      ['Tests', 83, 'bold'],
      ['Test', 99, 'bold'],
      ['Amount', 99, 'bold'],
      ['a', 113, 'regular'],
      ['1.00', 113, 'regular'],
      ['Total', 127, 'bold'],
      ['1.00', 127, 'bold'],
    ]);
    // The header starts at 99 and is 12 high, which gives the rule at 111; the row starts at 113
    // and ends at the rule at 125.
    expect(page?.boxes.flatMap(box => (box.kind === 'rule' ? [box.y] : []))).toEqual([98, 111, 125]);
  });

  it('repeats the header, but not the heading, on each further page of a table', () => {
    const pages = layout(reportOf([section('Tests', columns, rows(120))]));
    expect(pages.map(page => wordsOf(page)[0])).toEqual(['Page 1 of 3', 'Page 2 of 3', 'Page 3 of 3']);
    expect(pages.map(page => wordsOf(page).filter(word => word === 'Test' || word === 'Tests'))).toEqual([
      ['Tests', 'Test'],
      ['Test'],
      ['Test'],
    ]);
    expect(pages.flatMap(wordsOf).filter(word => word.startsWith('row'))).toEqual(rows(120).map(([name]) => name));
    // `slice(1)` leaves out the page number, which stands below this limit. The 10 is the height
    // of a line of size 9, so the whole line must fit, not just its top.
    for (const { y } of pages.flatMap(page => textsOf(page).slice(1))) expect(y + 10).toBeLessThanOrEqual(743.89);
  });

  it('says that a table is empty, and still shows its totals', () => {
    const [page] = layout(reportOf([section(null, columns, [], ['Total', '0.00'])]));
    // Only the last five texts matter here; the page number and the title lines come before them.
    expect(page && wordsOf(page).slice(-5)).toEqual(['Test', 'Amount', 'No entries.', 'Total', '0.00']);
  });

  /** Below 50 rows there is room for a heading and a header, but not for another row. */
  it.each([
    [[['a', '1.00']], ['a']],
    [[], ['No entries.', 'Total']],
  ])('keeps the heading of a table on the same page as the first row: %j', (cells, below) => {
    // The second case has no rows, so "No entries." takes the place of the first row and must stay
    // with the heading too.
    const pages = layout(reportOf([section(null, columns, rows(50)), section('Next', columns, cells, ['Total', ''])]));
    expect(pages).toHaveLength(2);
    expect(pages[1] && wordsOf(pages[1]).slice(1)).toEqual(expect.arrayContaining(['Next', 'Test', ...below]));
    // 36 is where the first text of a page without a letterhead begins, so nothing precedes the
    // heading.
    expect(topOf(pages[1], 'Next')).toBe(36);
  });

  it('moves totals that do not fit to the next page, under the header', () => {
    // 53 rows still fit on one page, as the next line confirms, so it is the totals alone that
    // need a second page.
    const full = rows(53);
    expect(layout(reportOf([section(null, columns, full)]))).toHaveLength(1);
    const pages = layout(reportOf([section(null, columns, full, ['Total', '53.00'])]));
    expect(pages[1] && wordsOf(pages[1])).toEqual(['Page 2 of 2', 'Test', 'Amount', 'Total', '53.00']);
  });

  it('never splits a row, however high it is', () => {
    // 90 lines of 10 make a row 900 high, more than a whole page holds. It gets a page to itself
    // and runs past the end rather than being split.
    const tall = Array.from({ length: 90 }, (_, index) => `line ${index}`).join('\n');
    const pages = layout(
      reportOf([
        section(null, columns, [
          ['before', ''],
          [tall, ''],
          ['after', ''],
        ]),
      ]),
    );
    expect(pages.map(page => wordsOf(page).filter(word => word.startsWith('line')).length)).toEqual([0, 90, 0]);
    // The repeated header begins with its rule at 36. From that rule to the first row it is 15, as
    // on a first page, where the rule is at 98 and the row at 113.
    expect(topOf(pages[1], 'line 0')).toBe(51);
  });

  it('can lay out the maximum number of rows', () => {
    expect(layout(reportOf([section(null, columns, rows(20_000))])).length).toBeGreaterThan(300);
  });
});

describe('the letterhead of a table report', () => {
  // The space and the print are separate: "blank" keeps the title at 138 but prints no words, as
  // for paper that already has a letterhead. A report that wants no letterhead gets neither,
  // whatever the paper.
  it.each([
    [true, 'print', 138, true],
    [true, 'blank', 138, false],
    [false, 'print', 36, false],
  ] as const)('with the letterhead %s and the paper %s, the title is at %i', (wanted, space, top, printed) => {
    const [page] = layout(reportOf([section(null, columns, [])], { letterhead: wanted }), space);
    expect(topOf(page, 'Day book')).toBe(top);
    expect(page && wordsOf(page).includes('City Lab')).toBe(printed);
    expect(page && wordsOf(page).includes('Thank you')).toBe(printed);
  });
});

describe('a wide table', () => {
  const amounts = (words: string, count: number) => {
    const columns = [left('Group', 3), ...Array.from({ length: count }, () => right('Net'))];
    const [page] = layout(reportOf([section(null, columns, [['Walk-in', ...columns.slice(1).map(() => words)]])]));
    // Leaves only the cells with amounts. Texts of the first column start at 39, the page edge of
    // 36 plus a padding of 3, so `x > 39` removes them.
    return page ? textsOf(page).filter(({ x, text }) => x > 39 && text !== 'Net' && !text.startsWith('Page')) : [];
  };

  it('never breaks an amount: its column gets more width from the others', () => {
    // By weight, each amount column gets 2/19 of 523.28, about 55.08. Less 3 of padding on each
    // side that leaves 49.08, too little for the 54 that the amount needs, so the group column has
    // to give up width.
    const marks = amounts('12,34,567.00', 8);
    expect(marks.map(({ text, size }) => [text, size])).toEqual(Array(8).fill(['12,34,567.00', 9]));
    // The last amount must end at the right edge of the table less its padding, so the widened
    // columns still fit on the page.
    expect((marks.at(-1)?.x ?? 0) + (marks.at(-1)?.width ?? 0)).toBeCloseTo(559.28 - 3);
  });

  it('uses a smaller font if no column has width to spare', () => {
    // Each amount has 15 characters and needs 67.5 plus 6 of padding. Nine such columns take
    // 661.5, more than the full 523.28, so moving width between columns can't help.
    const marks = amounts('12,34,56,789.00', 9);
    expect(new Set(marks.map(({ text }) => text))).toEqual(new Set(['12,34,56,789.00']));
    expect(marks[0]?.size).toBeLessThan(7);
  });

  it('breaks texts before amounts if both are too long for the page', () => {
    // At size 9 the six names would need 114 each and the three amounts 69 each, 891 together.
    // Finding all three amounts whole shows that the names gave way.
    const columns = [...Array.from({ length: 6 }, () => left('Name', 4)), right('Net'), right('Paid'), right('Due')];
    const row = columns.map(({ align }) => (align === 'left' ? 'x'.repeat(24) : '1,23,45,678.00'));
    const [page] = layout(reportOf([section(null, columns, [row])]));
    expect(page && wordsOf(page).filter(word => word === '1,23,45,678.00')).toHaveLength(3);
  });

  it('breaks a word that no column could hold', () => {
    // Here the columns keep their 49.08 of usable width: 10 characters take 45, while 11 would
    // take 49.5.
    expect(amounts('x'.repeat(60), 8).slice(0, 2)).toMatchObject([{ text: 'x'.repeat(10), size: 9 }, { text: 'x'.repeat(10) }]);
  });
});

it('divides the width among the columns by weight', () => {
  // The weights add up to 8, so the first column gets half of 523.28 and the others a quarter
  // each. Each column starts where the one before it ends.
  const placed = placeColumns({ columns: [left('a', 4), right('b'), right('c')] });
  expect(placed.map(({ x, width }) => [x, width].map(value => value.toFixed(2)))).toEqual([
    ['36.00', '261.64'],
    ['297.64', '130.82'],
    ['428.46', '130.82'],
  ]);
});

it('makes a row as high as its highest cell, and one line high if all cells are empty', () => {
  const placed = placeColumns({ columns });
  expect(rowBlock(['', ''], placed, 'regular', measure)).toMatchObject({ height: 12 });
  // Two lines of 10 plus 2 make 22. The single-line amount stays level with the first line of its
  // neighbour.
  const block = rowBlock(['a\nb', '1.00'], placed, 'regular', measure);
  expect(block.height).toBe(22);
  expect(block.marksAt(100)).toMatchObject([
    { text: 'a', x: 39, y: 100 },
    { text: 'b', y: 110 },
    { text: '1.00', y: 100, align: 'right' },
  ]);
});
