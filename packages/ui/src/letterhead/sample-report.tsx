// A made-up report as grey bars, to judge how a letterhead sits around a printed one.
import type { LetterheadDesign } from '@orvane/contracts';
import { PAGE_HEIGHT, PX } from '@orvane/templates';

const SAMPLE_INK = '#d6dbd8';

/** From the header's edge to the report's first mark. */
const GAP = 18;

interface Bar {
  x: number;
  /** From the sample's own top. */
  y: number;
  width: number;
  height: number;
}

// In pixels of a page 794 wide, as all measures of the bars.
const rule = (y: number): Bar => ({ x: 40, y, width: 714, height: 1 });
const line = (y: number, columns: readonly number[], widths: readonly number[]): Bar[] =>
  columns.map((x, column) => ({ x, y, width: widths[column] ?? 0, height: 8 }));

const PATIENT = [40, 283.3, 526.7];
const TABLE = [40, 304.4, 436.7, 568.9];

/** A blood count of six rows: test, result, unit and reference. */
const ROWS = [
  [68.2, 24.8, 24.8, 68.2],
  [93, 31, 18.6, 86.8],
  [68.2, 12.4, 8, 43.4],
  [68.2, 12.4, 8, 43.4],
  [86.8, 37.2, 18.6, 68.2],
  [18.6, 12.4, 31, 37.2],
];

const BARS: readonly Bar[] = [
  rule(0),
  ...line(13, PATIENT, [110, 90, 150]),
  ...line(35, PATIENT, [130, 100, 150]),
  rule(56),
  { x: 302, y: 75, width: 190, height: 10 },
  ...line(110, TABLE, [40, 50, 30, 70]),
  rule(126),
  ...ROWS.flatMap((widths, row) => line(136 + row * 24, TABLE, widths)),
  ...line(328, [604], [150]),
  ...line(346, [684], [70]),
];

/** Drawn over a letterhead's paper; what would reach into the footer is left out. */
export function SampleReport({ design: { headerHeight, footerHeight } }: { design: LetterheadDesign }) {
  const top = headerHeight + GAP * PX;
  const bottom = PAGE_HEIGHT - footerHeight;
  return (
    <g data-sample-report="" aria-hidden>
      {BARS.filter(bar => top + (bar.y + bar.height) * PX <= bottom).map(({ x, y, width, height }) => (
        <rect
          key={`${x} ${y}`}
          x={x * PX}
          y={top + y * PX}
          width={width * PX}
          height={height * PX}
          rx={height > 1 ? 1.5 * PX : 0}
          fill={SAMPLE_INK}
        />
      ))}
    </g>
  );
}
