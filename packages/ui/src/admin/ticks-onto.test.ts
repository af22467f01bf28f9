/*
 * Checks that saving a form applies only the boxes changed in it.
 */
import { expect, test } from 'vitest';
import { ticksOnto } from './ticks-onto.ts';

test('what another administrator ticked or took away meanwhile stays so', () => {
  // The form only ticked `c`, so `a`, removed elsewhere, stays away.
  expect(ticksOnto(['b', 'new'], ['a', 'b'], ['a', 'b', 'c'])).toEqual(['b', 'c', 'new']);
  expect(ticksOnto(['a', 'b'], ['a', 'b'], ['b'])).toEqual(['b']);
});
