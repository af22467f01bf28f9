/*
 * Compares the repeated path of one small tile with the exact text expected.
 */
import { expect, test } from 'vitest';
import { repeatTileOverArea } from './repeat-tile-over-area.ts';

test('tiles cover the whole area from its corner, and every path command is moved with its tile', () => {
  const tile = { width: 10, height: 10, path: 'M1 2H4V5L-1 0A1 1 0 1 0 2 3C1 2 3 4 5 6Z' };
  // The area is 15 wide, so tiles start at x 0 and 10; the second isn't cut at 15.
  expect(repeatTileOverArea(tile, { x: 0, y: 20, width: 15, height: 10 })).toBe(
    'M1.00 22.00H4.00V25.00L-1.00 20.00A1 1 0 1 0 2.00 23.00C1.00 22.00 3.00 24.00 5.00 26.00Z' +
      'M11.00 22.00H14.00V25.00L9.00 20.00A1 1 0 1 0 12.00 23.00C11.00 22.00 13.00 24.00 15.00 26.00Z',
  );
});
