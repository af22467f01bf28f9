/*
 * Checks that results are compared by code and trimmed text, whatever their order, with a missing
 * result counted as blank.
 */
import { expect, test } from 'vitest';
import { result } from '../../../page/made-up-bench.ts';
import { sameResults } from './revision-changes.ts';

/**
 * The blank MCV matters: the typed lists leave it out and must still count as the same.
 */
const RELEASED = [result('HB', '13.2'), result('MCV', ''), result('PCV', '40')];

test.each([
  ['in another order, without the blank one', [result('PCV', '40'), result('HB', '13.2')], true],
  ['with spaces around a value', [result('HB', ' 13.2 '), result('PCV', '40')], true],
  ['with another value', [result('HB', '13.20'), result('PCV', '40')], false],
  ['with a value less', [result('HB', '13.2')], false],
  ['with a value more', [...RELEASED, result('RDW', '14')], false],
  ['with a mark set by hand', [result('HB', '13.2', { markOverride: 'high' }), result('PCV', '40')], false],
  [
    'with a blank typed over the calculation',
    [...RELEASED.slice(0, 1), result('MCV', '', { calculatedOverride: true }), result('PCV', '40')],
    false,
  ],
])('released values are compared correctly with a list %s', (_, typed, isSame) => {
  // Compares both ways round, because an extra code such as RDW must count whichever list holds
  // it.
  expect([sameResults(RELEASED, typed), sameResults(typed, RELEASED)]).toEqual([isSame, isSame]);
});
