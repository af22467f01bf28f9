import { describe, expect, it } from 'vitest';
import { lines, type PageBox, rule, text } from '../page/index.ts';
import { evenMeasure } from '../text/even-measure.fixture.ts';
import { block, NO_PAGE, type ReportBlock } from './blocks.ts';
import { splitBlock } from './split-block.ts';

const LINE = evenMeasure.lineHeight('regular', 9);

/** Numbered lines, the first one underlined. */
function tall(lineCount: number): ReportBlock {
  const values = Array.from({ length: lineCount }, (_, index) => String(index + 1));
  return block(y => ({
    height: lineCount * LINE,
    boxes: [...lines(values, 36, y, 100, 'regular', 9, evenMeasure), rule(36, y + LINE, 100)],
  }));
}

const split = (whole: ReportBlock, first: number, space: number) =>
  splitBlock(whole, first, space, evenMeasure).map(piece => piece.draw(500, NO_PAGE).boxes);
const textsOf = (boxes: readonly PageBox[]) => boxes.flatMap(box => (box.kind === 'text' ? [box.text] : []));

describe('a block taller than a page', () => {
  it('can be cut between any two lines, though their heights never add up evenly', () => {
    const pieces = split(tall(80), LINE, LINE).map(textsOf);
    expect(pieces).toEqual(textsOf(tall(80).draw(0, NO_PAGE).boxes).map(line => [line]));
  });

  it('fills what is left here, then page after page', () => {
    const pieces = split(tall(40), 7 * LINE, 11 * LINE).map(textsOf);
    expect(pieces.map(({ length }) => length)).toEqual([7, 11, 11, 11]);
  });

  it('starts each piece at the piece’s own top', () => {
    const tops = split(tall(20), 5 * LINE, 10 * LINE).map(([first]) => first?.y);
    expect(tops).toEqual([500, expect.closeTo(500), expect.closeTo(500)]);
  });

  it('leaves an underline that lies on a cut above it', () => {
    const pieces = split(tall(4), LINE, 3 * LINE);
    expect(pieces.map(piece => piece.map(({ kind }) => kind))).toEqual([
      ['text', 'rule'],
      ['text', 'text', 'text'],
    ]);
  });

  it('starts on a fresh page when not even a line fits here', () => {
    expect(split(tall(6), LINE / 2, 4 * LINE).map(textsOf)).toEqual([
      ['1', '2', '3', '4'],
      ['5', '6'],
    ]);
  });

  it('is never cut through a line beside the one that ends there', () => {
    // The left column's second line runs past the right column's second top.
    const columns = block(y => ({
      height: 30,
      boxes: [text(36, y, 9, 'a', 'regular', 9), text(36, y + 12, 9, 'b', 'regular', 9), text(90, y + 15, 9, 'c', 'regular', 9)],
    }));
    expect(split(columns, 16, 16).map(textsOf)).toEqual([['a'], ['b', 'c']]);
  });
});
