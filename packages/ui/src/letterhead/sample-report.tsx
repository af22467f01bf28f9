// A made-up report drawn as grey bars, which shows how a letterhead looks around a printed report.
import type { LetterheadDesign } from '@orvane/contracts';
import { PAGE_HEIGHT, PX } from '@orvane/templates';

const SAMPLE_INK = '#d6dbd8';

/** The distance from the letterhead's header to the top of the report, in pixels. */
const GAP = 18;

interface Bar {
  x: number;
  /** The distance of this grey bar from the top of the sample report. The report is drawn with such bars in place of text. */
  y: number;
  width: number;
  height: number;
}

// These functions create the grey bars that stand for the ruled lines and texts of a made-up report. All numbers are in pixels,
// on an A4 page that is 794 pixels wide.
const rule = (y: number): Bar => ({ x: 40, y, width: 714, height: 1 });
const line = (y: number, columns: readonly number[], widths: readonly number[]): Bar[] =>
  columns.map((x, column) => ({ x, y, width: widths[column] ?? 0, height: 8 }));

const PATIENT = [40, 283.3, 526.7];
const TABLE = [40, 304.4, 436.7, 568.9];

/**
 * Letterheads are shown around a sample report, which has bars instead of text. These are the widths of the bars for six results,
 * each with test, result, unit and reference range.
 */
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

/**
 * Draws a made-up report on a letterhead, with grey bars in place of text. Bars that would reach into the footer are left out.
 */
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
