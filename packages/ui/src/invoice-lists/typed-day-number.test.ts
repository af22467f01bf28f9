/*
 * Checks which typed texts count as short invoice numbers and which rows they find. Names, four
 * digits alone, longer codes and empty text must not count.
 */
import { expect, test } from 'vitest';
import { findByDayNumber, isDayNumber } from './typed-day-number.ts';

test.each([
  ['A-003', ['A-003']],
  ['a-3', ['A-003']],
  ['003', ['A-003', 'B-003']],
  ['A-012', []],
])('the day number "%s" finds %j', (typed, found) => {
  const rows = ['A-003', 'A-004', 'B-003'].map(dayNumber => ({ dayNumber }));
  expect([isDayNumber(typed), findByDayNumber(typed, rows).map(({ dayNumber }) => dayNumber)]).toEqual([true, found]);
});

test.each(['Devi', '9847', 'A-081126-0900-003', ''])('"%s" is no day number', typed => {
  expect(isDayNumber(typed)).toBe(false);
});
