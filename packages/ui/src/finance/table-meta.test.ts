/*
 * Checks the period that `tableMeta` prints on a report, with and without days and a time of
 * loading.
 */
import { expect, test } from 'vitest';
import { tableMeta } from './table-meta.ts';

test.each([
  [null, undefined],
  [{ from: '2026-11-10', to: '2026-11-10' }, '10-Nov-2026'],
  [{ from: '2026-11-01', to: '2026-11-10' }, '01-Nov-2026 to 10-Nov-2026'],
])('the period of a report for %o is "%s"', (range, period) => {
  expect(tableMeta(range, 'Asia/Kolkata').period).toBe(period);
});

// Kolkata is 5:30 ahead of UTC, so 18:29:59Z is still 11:59 pm on 10 November, but 18:30:00Z is
// midnight on the 11th. That is after the range's last day, so the time is left out.
test.each([
  ['2026-11-10T07:30:00Z', '10-Nov-2026, as of 1:00 pm'],
  ['2026-11-10T18:29:59Z', '10-Nov-2026, as of 11:59 pm'],
  ['2026-11-10T18:30:00Z', '10-Nov-2026'],
])('a printed report says when its figures were loaded, unless the day was over by then: %s', (readAt, period) => {
  const day = { from: '2026-11-10', to: '2026-11-10' };
  expect(tableMeta(day, 'Asia/Kolkata', readAt).period).toBe(period);
});

// Without a range, the day of loading becomes the period, so the time always belongs to the
// printed day and is kept.
test('a printed report that doesn’t depend on days says on which day and when its figures were loaded', () => {
  expect(tableMeta(null, 'Asia/Kolkata', '2026-11-10T18:30:00Z').period).toBe('11-Nov-2026, as of 12:00 am');
});
