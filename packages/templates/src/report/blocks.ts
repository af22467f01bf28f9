// The blocks that make up a report. Their heights are measured first, to decide which page each block belongs to.
import { type Align, lines, type PageBox } from '../page/index.ts';
import { type PageFont, type TextMeasure, wrapText } from '../text/index.ts';
import type { ReportTest } from './released-test.ts';

/** What must be known about a printed page to draw the parts of a report on it. */
export interface PageContext {
  /** The earliest collection time of the tests on the page. */
  sampledAt: string | null;
}

/** An empty page context for measuring the height of a block. */
export const NO_PAGE: PageContext = { sampledAt: null };

export interface Drawn {
  height: number;
  boxes: PageBox[];
}

/**
 * Draws a part of a report with its top at `y`. The height must not depend on the page, because it is measured before the page is
 * known.
 */
export type Draw = (y: number, page: PageContext) => Drawn;

/** A part of a report that is kept on one page. Only a block that is higher than a page is split. */
export interface ReportBlock {
  /** The height of the block, including the gap below it. */
  height: number;
  draw: Draw;
  /** The test that the block belongs to. Null for a department's heading and for the line at the end of the report. */
  test: ReportTest | null;
}

export function block(draw: Draw, test: ReportTest | null = null): ReportBlock {
  return { height: draw(0, NO_PAGE).height, draw, test };
}

/** Combines several parts of a report into one, each below the part before it. */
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

/** Adds empty space below a drawn part. */
export function withGap(draw: Draw, gap: number): Draw {
  return (y, page) => {
    const { height, boxes } = draw(y, page);
    return { height: height + gap, boxes };
  };
}
