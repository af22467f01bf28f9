/*
 * Checks where `splitBlock` cuts a block and which boxes each piece then draws. The blocks are
 * built from a fixed text measure, so page heights can be given as multiples of one line's height.
 * Most cases compare the texts of the pieces, which shows both the cuts and that no line is lost
 * or repeated.
 */
import { describe, expect, it } from 'vitest';
import { lines, type PageBox, rule, text } from '../page/index.ts';
import { evenMeasure } from '../text/even-measure.fixture.ts';
import { block, NO_PAGE, type ReportBlock } from './blocks.ts';
import { splitBlock } from './split-block.ts';

const LINE = evenMeasure.lineHeight('regular', 9);

/** A block of numbered lines, of which the first is underlined. */
function tall(lineCount: number): ReportBlock {
  const values = Array.from({ length: lineCount }, (_, index) => String(index + 1));
  // The rule lies exactly where the second line begins, which is also a possible cut.
  return block(y => ({
    height: lineCount * LINE,
    boxes: [...lines(values, 36, y, 100, 'regular', 9, evenMeasure), rule(36, y + LINE, 100)],
  }));
}

/**
 * Pieces are drawn at 500 instead of 0, so a piece that ignored its given position would show up.
 */
const split = (whole: ReportBlock, first: number, space: number) =>
  splitBlock(whole, first, space, evenMeasure).map(piece => piece.draw(500, NO_PAGE).boxes);
const textsOf = (boxes: readonly PageBox[]) => boxes.flatMap(box => (box.kind === 'text' ? [box.text] : []));

describe('a block taller than a page', () => {
  it('can be cut between any two lines, despite rounding errors in their heights', () => {
    const pieces = split(tall(80), LINE, LINE).map(textsOf);
    expect(pieces).toEqual(textsOf(tall(80).draw(0, NO_PAGE).boxes).map(line => [line]));
  });

  it('fills the rest of the current page, and then page after page', () => {
    // 40 lines are 7 on the current page and 3 times 11 on later ones.
    const pieces = split(tall(40), 7 * LINE, 11 * LINE).map(textsOf);
    expect(pieces.map(({ length }) => length)).toEqual([7, 11, 11, 11]);
  });

  it('draws each piece from its own top', () => {
    const tops = split(tall(20), 5 * LINE, 10 * LINE).map(([first]) => first?.y);
    expect(tops).toEqual([500, expect.closeTo(500), expect.closeTo(500)]);
  });

  it('keeps an underline together with the line above it', () => {
    // The cut and the rule are both at `LINE`. Under the test used for text boxes, the rule would
    // move to the second piece.
    const pieces = split(tall(4), LINE, 3 * LINE);
    expect(pieces.map(piece => piece.map(({ kind }) => kind))).toEqual([
      ['text', 'rule'],
      ['text', 'text', 'text'],
    ]);
  });

  it('starts on a new page if not even one line fits on the current page', () => {
    expect(split(tall(6), LINE / 2, 4 * LINE).map(textsOf)).toEqual([
      ['1', '2', '3', '4'],
      ['5', '6'],
    ]);
  });

  it('is never cut through a line in a neighbouring column', () => {
    // The second line on the left reaches below the top of the second line on the right. So there is no cut between these lines.
    const columns = block(y => ({
      height: 30,
      boxes: [text(36, y, 9, 'a', 'regular', 9), text(36, y + 12, 9, 'b', 'regular', 9), text(90, y + 15, 9, 'c', 'regular', 9)],
    }));
    // The cut at 15 would fit into 16 but crosses "b", so 12 is used. The remaining 18 exceed 16
    // and stay whole, as no cut is left inside them.
    expect(split(columns, 16, 16).map(textsOf)).toEqual([['a'], ['b', 'c']]);
  });
});
