/*
 * Checks that a typed time without am or pm takes its half of the day from `now`, not from
 * `before`.
 */
import { expect, test } from 'vitest';
import { readTypedDate } from './read-typed-date.ts';

test('a time typed over an afternoon is in the morning if the field shows 24 hours', () => {
  const [before, now] = ['2026-11-08T14:05', '2026-11-08T01:05'];
  expect(readTypedDate({ typed: '1:30', before, now })).toBe('2026-11-08T01:30');
});
