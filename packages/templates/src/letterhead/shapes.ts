// The shapes and patterns of a letterhead's background, as SVG paths for the PDF and the letterhead editor.
import type { LetterheadBackground } from '@orvane/contracts';
import { PAGE_HEIGHT, PAGE_WIDTH } from '../page/index.ts';
import type { PatternTile } from './boxes.ts';

/** The size of a pixel in points, on a page that is 794 pixels wide. The letterheads were originally designed on such a page. */
export const PX = 595.28 / 794;

export type LetterheadShape = Exclude<LetterheadBackground['shape'], 'none'>;
export type LetterheadPattern = Exclude<LetterheadBackground['pattern'], 'none'>;

type Point = readonly [x: number, y: number];

const n = (value: number): string => String(Math.round(value * 100) / 100);

/** The path of a shape across the whole page width, `depth` points deep. At the bottom edge it is drawn upside down. */
export function letterheadShapePath(shape: LetterheadShape, depth: number, edge: 'top' | 'bottom' = 'top'): string {
  const y = (down: number) => n(edge === 'top' ? down : PAGE_HEIGHT - down);
  const right = n(PAGE_WIDTH);
  const stripe = (from: number, to: number) => `M0 ${y(from)}H${right}V${y(to)}H0Z`;
  switch (shape) {
    case 'band':
      return stripe(0, depth);
    case 'wave': {
      const bends = `${n(572 * PX)} ${y(1.25 * depth)} ${n(270 * PX)} ${y(0.2 * depth)}`;
      return `M0 ${y(0)}H${right}V${y(0.55 * depth)}C${bends} 0 ${y(depth)}Z`;
    }
    case 'diagonal':
      return `M0 ${y(0)}H${right}V${y(0.3 * depth)}L0 ${y(depth)}Z`;
    case 'double':
      return stripe(0, 5 * PX) + stripe(10 * PX, 11.5 * PX);
  }
}

export function letterheadPatternTile(pattern: LetterheadPattern): PatternTile {
  return TILES[pattern];
}

const TILES: Record<LetterheadPattern, PatternTile> = {
  dots: { width: 12 * PX, height: 12 * PX, path: dot([6 * PX, 6 * PX], 1.6 * PX) },
  lines: diagonalLines(10 * Math.SQRT2 * PX, 1.5 * PX, 0.75 * Math.SQRT2 * PX),
  hex: honeycomb(),
};

/** Returns a square tile with diagonal lines. Two lines in each tile make the pattern continue without gaps. */
function diagonalLines(side: number, thickness: number, offset: number): PatternTile {
  const path = [0, 1].map(k => {
    const reach = offset + k * side + thickness;
    return bar([-thickness, reach], [reach, -thickness], thickness);
  });
  return { width: side, height: side, path: path.join('') };
}

/** A tile with a hexagon and a vertical line below it. Many such tiles side by side form a honeycomb. */
function honeycomb(): PatternTile {
  const strokes: [Point, Point][] = [
    [
      [12, 0],
      [24, 7],
    ],
    [
      [24, 7],
      [24, 21],
    ],
    [
      [24, 21],
      [12, 28],
    ],
    [
      [12, 28],
      [0, 21],
    ],
    [
      [0, 21],
      [0, 7],
    ],
    [
      [0, 7],
      [12, 0],
    ],
    [
      [12, 28],
      [12, 41.6],
    ],
  ];
  const inPoints = ([x, y]: Point): Point => [x * PX, y * PX];
  const path = strokes.map(([from, to]) => stroke(inPoints(from), inPoints(to), PX)).join('');
  return { width: 24 * PX, height: 41.6 * PX, path };
}

function dot([x, y]: Point, radius: number): string {
  const r = n(radius);
  return `M${n(x - radius)} ${n(y)}A${r} ${r} 0 1 0 ${n(x + radius)} ${n(y)}A${r} ${r} 0 1 0 ${n(x - radius)} ${n(y)}Z`;
}

function bar([x1, y1]: Point, [x2, y2]: Point, thickness: number): string {
  const half = thickness / (2 * Math.hypot(x2 - x1, y2 - y1));
  const ox = -(y2 - y1) * half;
  const oy = (x2 - x1) * half;
  const corners: Point[] = [
    [x1 + ox, y1 + oy],
    [x2 + ox, y2 + oy],
    [x2 - ox, y2 - oy],
    [x1 - ox, y1 - oy],
  ];
  return `M${corners.map(([x, y]) => `${n(x)} ${n(y)}`).join('L')}Z`;
}

/** A bar that extends past both points by half its thickness, so that lines that meet at a corner leave no gap. */
function stroke([x1, y1]: Point, [x2, y2]: Point, thickness: number): string {
  const past = thickness / (2 * Math.hypot(x2 - x1, y2 - y1));
  const dx = (x2 - x1) * past;
  const dy = (y2 - y1) * past;
  return bar([x1 - dx, y1 - dy], [x2 + dx, y2 + dy], thickness);
}
