/*
 * Checks each letterhead template against the contract's schema and against fixed sizes and
 * element ids. The ids hold the kind and the place from back to front, so adding, removing or
 * reordering elements changes them.
 */
import { letterheadDesignSchema, mmToPt } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { PAGE_HEIGHT } from '../page/index.ts';
import { letterheadTemplate } from './templates.ts';

test.each([
  ['band', 37.03, 21.16, ['box-1', 'picture-2', 'text-3', 'text-4', 'line-5', 'line-6', 'text-7', 'text-8']],
  ['centre', 53.96, 21.16, ['picture-1', 'text-2', 'text-3', 'line-4', 'line-5', 'text-6']],
  ['side', 33.85, 19.04, ['box-1', 'picture-2', 'text-3', 'text-4', 'line-5', 'text-6', 'text-7']],
])('the template %s can be saved and drawn, and each call makes a new design', (name, headerMm, footerMm, ids) => {
  const design = letterheadTemplate(name);
  expect(letterheadDesignSchema.safeParse(design).error).toBeUndefined();
  expect(design.headerHeight).toBeCloseTo(mmToPt(headerMm), 1);
  expect(design.footerHeight).toBeCloseTo(mmToPt(footerMm), 1);
  expect(design.elements.map(({ id }) => id)).toEqual(ids);
  const again = letterheadTemplate(name);
  expect(again).toEqual(design);
  // `toEqual` compares only contents, so this also proves that no element object is shared between
  // two designs.
  expect(again.elements.some((element, place) => element === design.elements[place])).toBe(false);
});

test('texts are as high as their typed lines, and the side stripe is as high as the page', () => {
  const heights = letterheadTemplate('band').elements.map(({ h }) => Number(h.toFixed(2)));
  // The address block has three typed lines, the two footer texts two each.
  expect([heights[3], heights[6], heights[7]]).toEqual([35.63, 21.49, 21.49]);
  expect(letterheadTemplate('side').elements[0]?.h).toBeCloseTo(PAGE_HEIGHT, 9);
  expect(letterheadTemplate('unheard of')).toEqual(letterheadTemplate('band'));
});
