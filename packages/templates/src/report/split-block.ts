// Splits a block that is higher than a page, but never through a line of text.
import type { PageBox } from '../page/index.ts';
import type { TextMeasure } from '../text/index.ts';
import { NO_PAGE, type ReportBlock } from './blocks.ts';

/** A tolerance in points. Sums of line heights have tiny rounding errors, which must not change where a block is cut. */
export const HEIGHT_TOLERANCE = 0.001;

/**
 * Splits a block into pieces. `firstSpace` is the height left on the current page, and `space` is the height of each later page.
 */
export function splitBlock(whole: ReportBlock, firstSpace: number, space: number, measure: TextMeasure): ReportBlock[] {
  const cuts = cutsOf(whole, measure);
  const pieces: ReportBlock[] = [];
  let start = 0;
  let room = firstSpace;
  while (start < whole.height - HEIGHT_TOLERANCE) {
    const later = cuts.filter(cut => cut > start + HEIGHT_TOLERANCE);
    const fitting = later.filter(cut => cut <= start + room + HEIGHT_TOLERANCE);
    if (fitting.length === 0 && pieces.length === 0 && room < space) {
      // Not even one line fits on the current page, so the first piece is made for a new page.
      room = space;
      continue;
    }
    const end = fitting.at(-1) ?? later[0] ?? whole.height;
    pieces.push(slice(whole, start, end));
    start = end;
    room = space;
  }
  return pieces;
}

/** The positions at which the block may be cut. No cut goes through a line of text, even in another column. */
function cutsOf({ draw, height }: ReportBlock, measure: TextMeasure): number[] {
  const lines = draw(0, NO_PAGE).boxes.flatMap(box =>
    box.kind === 'text' ? [{ top: box.y, bottom: box.y + measure.lineHeight(box.font, box.size) }] : [],
  );
  const crosses = (cut: number) =>
    lines.some(({ top, bottom }) => top < cut - HEIGHT_TOLERANCE && cut < bottom - HEIGHT_TOLERANCE);
  const tops = new Set([...lines.map(({ top }) => top), height]);
  return [...tops].filter(cut => cut > HEIGHT_TOLERANCE && !crosses(cut)).sort((a, b) => a - b);
}

function slice({ draw, test }: ReportBlock, start: number, end: number): ReportBlock {
  return {
    height: end - start,
    test,
    draw: (y, page) => ({
      height: end - start,
      boxes: draw(0, page)
        .boxes.filter(box => inSlice(box, start, end))
        .map(box => ({ ...box, y: box.y - start + y })),
    }),
  };
}

function inSlice({ kind, y }: PageBox, start: number, end: number): boolean {
  // A horizontal line exactly at the cut between two pages is treated as an underline. It stays on the earlier page, below its
  // text.
  if (kind === 'rule')
    return (y > start + HEIGHT_TOLERANCE && y <= end + HEIGHT_TOLERANCE) || (start === 0 && y <= HEIGHT_TOLERANCE);
  return y >= start - HEIGHT_TOLERANCE && y < end - HEIGHT_TOLERANCE;
}
