// A column of marks, made of pieces that know their height before they are drawn. Pages are planned from the heights;
// only a planned page can say what a piece must leave out.
import { type Align, lines, type PageBox } from '../page/index.ts';
import { type PageFont, type TextMeasure, wrapText } from '../text/index.ts';
import type { ReportTest } from './released-test.ts';

/** What a block is told of the page it lands on. */
export interface PageContext {
  /** The earliest collection among the tests on that page. */
  sampledAt: string | null;
}

/** For measuring. */
export const NO_PAGE: PageContext = { sampledAt: null };

export interface Drawn {
  height: number;
  boxes: PageBox[];
}

/** Places marks from a y down. The height is the same on every page. */
export type Draw = (y: number, page: PageContext) => Drawn;

/** What pagination places whole, moves to the next page or, when it is longer than a page, cuts between lines. */
export interface ReportBlock {
  /** With the gaps after it. */
  height: number;
  draw: Draw;
  /** Null for a department's heading and the end line. */
  test: ReportTest | null;
}

export function block(draw: Draw, test: ReportTest | null = null): ReportBlock {
  return { height: draw(0, NO_PAGE).height, draw, test };
}

/** One under another. */
export function sequence(draws: readonly Draw[]): Draw {
  return (y, page) => {
    const boxes: PageBox[] = [];
    let height = 0;
    for (const draw of draws) {
      const drawn = draw(y + height, page);
      boxes.push(...drawn.boxes);
      height += drawn.height;
    }
    return { height, boxes };
  };
}

export function paragraph(
  value: string,
  x: number,
  width: number,
  font: PageFont,
  size: number,
  measure: TextMeasure,
  align: Align = 'left',
): Draw {
  const wrapped = wrapText(value, width, font, size, measure);
  const height = wrapped.length * measure.lineHeight(font, size);
  return y => ({ height, boxes: lines(wrapped, x, y, width, font, size, measure, align) });
}

export function withGap(draw: Draw, gap: number): Draw {
  return (y, page) => {
    const { height, boxes } = draw(y, page);
    return { height: height + gap, boxes };
  };
}
