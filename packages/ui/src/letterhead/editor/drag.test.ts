import type { LetterheadElement } from '@orvane/contracts';
import { letterheadTemplate, PAGE_WIDTH, PX } from '@orvane/templates';
import { expect, test } from 'vitest';
import { arrowDelta, moveBy, resizeBy } from './drag.ts';
import { newElement, newPicture } from './elements.ts';

const band = letterheadTemplate('band');
/** Places and sizes in pixels of a page 794 wide. */
const at = (el: LetterheadElement, x: number, w: number): LetterheadElement => ({ ...el, x: x * PX, w: w * PX });
const text = newElement(band, 'text');
const box = newElement(band, 'box');
const centre = PAGE_WIDTH / 2 / PX;

test.each([
  ['the centre', 200, 295, 297, centre],
  ['the left guide', 200, 42, 40, 40],
  ['the right guide', 200, 550, 554, 754],
  ['the centre before the left guide', 700, 45, 47, centre],
  ['a guide 6 px away', 200, 46, 40, 40],
  ['none 7 px away', 200, 47, 47, null],
])('a moved element snaps to %s', (_, w, dropped, x, guide) => {
  const moved = moveBy(at(text, 100, w), (dropped - 100) * PX, 3);
  expect(moved.el.x / PX).toBeCloseTo(x);
  expect(moved.el.y).toBe(text.y + 3);
  if (guide === null) expect(moved.guide).toBeNull();
  else expect((moved.guide ?? 0) / PX).toBeCloseTo(guide);
});

test.each([
  ['a text no narrower than 12 px, as high as its lines', at(text, 100, 200), -195, 50, 12, text.h / PX],
  ['to the right guide', at(box, 594, 100), 57, 0, 160, 60],
  ['past a guide that is too near', at(box, 745, 100), -95, 0, 12, 60],
  ['a picture in its shape', at(newPicture(band, 'letterhead-logo', 0.5), 100, 76), 124, 0, 200, 100],
  ['a picture without a shape no lower than 2 px', at(newPicture(band, 'letterhead-logo', 0), 100, 76), 0, -500, 76, 2],
  ['a line without changing its thickness', at(newElement(band, 'line'), 40, 300), 10, 40, 310, 1.5],
])('resizes %s', (_, el, dx, dy, w, h) => {
  const resized = resizeBy(el, dx * PX, dy * PX).el;
  expect(resized.w / PX).toBeCloseTo(w);
  expect(resized.h / PX).toBeCloseTo(h);
});

test('a locked element stays', () => {
  const locked = { ...text, locked: true };
  expect(moveBy(locked, 10, 10)).toEqual({ el: locked, guide: null });
  expect(resizeBy(locked, 10, 10)).toEqual({ el: locked, guide: null });
});

test('arrows move by half a millimetre, with Shift by five', () => {
  expect(arrowDelta('ArrowUp', false)?.dy).toBeCloseTo(-1.417, 3);
  expect(arrowDelta('ArrowRight', true)?.dx).toBeCloseTo(14.173, 3);
  expect(arrowDelta('toString', false)).toBeNull();
});
