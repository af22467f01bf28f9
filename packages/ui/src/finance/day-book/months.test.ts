/*
 * Checks how a range of days is recognised as a whole month and how its totals are labelled, with
 * a fixed day as today.
 */
import { expect, test } from 'vitest';
import { monthName, totalsLabel, wholeMonthOf } from './months.ts';

const TODAY = '2026-11-10';

// February 2028 has 29 days and ends after `TODAY`, so it is a whole month and still reads "so
// far".
test.each([
  ['2026-11-01', '2026-11-10', 'November so far', null],
  ['2026-10-01', '2026-10-31', 'October', '2026-10'],
  ['2026-10-01', '2026-10-30', 'Total', null],
  ['2026-10-01', '2026-10-01', 'Total', null],
  ['2026-10-15', '2026-11-14', 'Total', null],
  ['2028-02-01', '2028-02-29', 'February so far', '2028-02'],
])('the totals of the days from %s to %s are called "%s"', (from, to, label, month) => {
  expect([totalsLabel({ from, to }, TODAY), wholeMonthOf({ from, to })]).toEqual([label, month]);
});

test('a month is named with its year', () => {
  expect(monthName('2026-10')).toBe('October 2026');
});
