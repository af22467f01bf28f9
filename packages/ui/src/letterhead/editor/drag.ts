// Moves and resizes an element by the distance of a drag, and snaps it to the vertical guides of the page.
import { type LetterheadElement, mmToPt } from '@orvane/contracts';
import { letterheadTextHeight, PAGE_WIDTH, PX } from '@orvane/templates';

/** The greatest distance at which an edge snaps to a guide, in points. */
export const SNAP = 6 * PX;
/** The left and right edges of the report's text. */
export const LEFT_GUIDE = 40 * PX;
export const RIGHT_GUIDE = 754 * PX;
const CENTRE = PAGE_WIDTH / 2;

const MIN_WIDTH = 12 * PX;
const MIN_HEIGHT = 2 * PX;

/** Converting pixels to points causes rounding errors. An edge exactly `SNAP` away from a guide must still snap. */
const ROUNDING = 1e-9;
const isNear = (edge: number, guide: number): boolean => Math.abs(edge - guide) <= SNAP + ROUNDING;

interface Dragged {
  el: LetterheadElement;
  /** The guide to which the element has snapped, in points from the left edge of the page. */
  guide: number | null;
}

/**
 * Moves an element. If it is near a guide line, it snaps to that line. If it is near several, the page's centre line is
 * preferred.
 */
export function moveBy(el: LetterheadElement, dx: number, dy: number): Dragged {
  if (el.locked) return { el, guide: null };
  const x = el.x + dx;
  const y = el.y + dy;
  const at = (snapped: number, guide: number | null): Dragged => ({ el: { ...el, x: snapped, y }, guide });
  if (isNear(x + el.w / 2, CENTRE)) return at((PAGE_WIDTH - el.w) / 2, CENTRE);
  if (isNear(x, LEFT_GUIDE)) return at(LEFT_GUIDE, LEFT_GUIDE);
  if (isNear(x + el.w, RIGHT_GUIDE)) return at(RIGHT_GUIDE - el.w, RIGHT_GUIDE);
  return at(x, null);
}

/** Resizes an element by dragging its bottom right corner. */
export function resizeBy(el: LetterheadElement, dx: number, dy: number): Dragged {
  if (el.locked) return { el, guide: null };
  const typed = Math.max(MIN_WIDTH, el.w + dx);
  const toGuide = RIGHT_GUIDE - el.x;
  const snaps = isNear(el.x + typed, RIGHT_GUIDE) && toGuide >= MIN_WIDTH - ROUNDING;
  const w = snaps ? toGuide : typed;
  return { el: { ...el, w, h: heightOf(el, w, dy) }, guide: snaps ? RIGHT_GUIDE : null };
}

function heightOf(el: LetterheadElement, w: number, dy: number): number {
  if (el.kind === 'text') return letterheadTextHeight(el.text, el.size);
  if (el.kind === 'line') return el.h;
  if (el.kind === 'picture' && el.ratio > 0) return w * el.ratio;
  return Math.max(MIN_HEIGHT, el.h + dy);
}

const DIRECTIONS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Returns how far an arrow key moves an element, in points, or null for any other key. */
export function arrowDelta(key: string, shift: boolean): { dx: number; dy: number } | null {
  const direction = Object.hasOwn(DIRECTIONS, key) ? DIRECTIONS[key] : undefined;
  if (!direction) return null;
  const step = mmToPt(shift ? 5 : 0.5);
  return { dx: direction[0] * step, dy: direction[1] * step };
}
