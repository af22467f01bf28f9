/*
 * Checks how a form's ticks are merged into the list held now.
 */
import { expect, test } from 'vitest';
import { ticksOnto } from './ticks-onto.ts';

test('what someone else ticked or took away meanwhile stays so', () => {
  // The form removed `a` and added `c`; `new` came from elsewhere.
  expect(ticksOnto(['new', 'b'], ['a', 'b'], ['a', 'b', 'c'])).toEqual(['new', 'b', 'c']);
  expect(ticksOnto(['a', 'b'], ['a', 'b'], ['b'])).toEqual(['b']);
});
