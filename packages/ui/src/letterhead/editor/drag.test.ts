/*
 * Checks the geometry of dragging: snapping, smallest sizes, locked elements and arrow keys.
 * Inputs and expected values are in page pixels, which are easier to read, and are converted with
 * `PX` because the functions work in points.
 */
import type { LetterheadElement } from '@orvane/contracts';
import { letterheadTemplate, PAGE_WIDTH, PX } from '@orvane/templates';
import { expect, test } from 'vitest';
import { arrowDelta, moveBy, resizeBy } from './drag.ts';
import { newElement, newPicture } from './elements.ts';

const band = letterheadTemplate('band');
/** Places an element. The position and the width are in pixels of a page that is 794 pixels wide. */
const at = (el: LetterheadElement, x: number, w: number): LetterheadElement => ({ ...el, x: x * PX, w: w * PX });
const text = newElement(band, 'text');
const box = newElement(band, 'box');
const centre = PAGE_WIDTH / 2 / PX;

// The columns are the width, the left edge where the element is dropped, the left edge after
// snapping, and the guide.
test.each([
  ['the centre', 200, 295, 297, centre],
  ['the left guide', 200, 42, 40, 40],
  ['the right guide', 200, 550, 554, 754],
  ['the centre before the left guide', 700, 45, 47, centre],
  ['a guide 6 px away', 200, 46, 40, 40],
  ['no guide 7 px away', 200, 47, 47, null],
])('a moved element snaps to %s', (_, w, dropped, x, guide) => {
  // Every element starts at 100. Dropped at 295 with a width of 200, its middle is at 395, 2 px
  // from the centre at 397, so it ends at 297.
  const moved = moveBy(at(text, 100, w), (dropped - 100) * PX, 3);
  expect(moved.el.x / PX).toBeCloseTo(x);
  expect(moved.el.y).toBe(text.y + 3);
  if (guide === null) expect(moved.guide).toBeNull();
  else expect((moved.guide ?? 0) / PX).toBeCloseTo(guide);
});

// The numbers are the drag distances and the expected width and height. The box at 745 would be
// only 9 px wide at the guide, so it keeps the minimum of 12.
test.each([
  ['a text stays at least 12 px wide, and as high as its lines', at(text, 100, 200), -195, 50, 12, text.h / PX],
  ['the right edge snaps to the right guide', at(box, 594, 100), 57, 0, 160, 60],
  ['a guide that would make the element too narrow is ignored', at(box, 745, 100), -95, 0, 12, 60],
  ['a picture keeps its proportions', at(newPicture(band, 'letterhead-logo', 0.5), 100, 76), 124, 0, 200, 100],
  [
    'a picture with unknown proportions stays at least 2 px high',
    at(newPicture(band, 'letterhead-logo', 0), 100, 76),
    0,
    -500,
    76,
    2,
  ],
  ['a line keeps its thickness', at(newElement(band, 'line'), 40, 300), 10, 40, 310, 1.5],
])('when resizing: %s', (_, el, dx, dy, w, h) => {
  const resized = resizeBy(el, dx * PX, dy * PX).el;
  expect(resized.w / PX).toBeCloseTo(w);
  expect(resized.h / PX).toBeCloseTo(h);
});

test('a locked element can’t be moved or resized', () => {
  const locked = { ...text, locked: true };
  expect(moveBy(locked, 10, 10)).toEqual({ el: locked, guide: null });
  expect(resizeBy(locked, 10, 10)).toEqual({ el: locked, guide: null });
});

test('arrow keys move an element by half a millimetre, and by five with Shift', () => {
  expect(arrowDelta('ArrowUp', false)?.dy).toBeCloseTo(-1.417, 3);
  expect(arrowDelta('ArrowRight', true)?.dx).toBeCloseTo(14.173, 3);
  // Every object inherits `toString`, so a plain lookup would find a function instead of nothing.
  expect(arrowDelta('toString', false)).toBeNull();
});
