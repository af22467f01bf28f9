import { expect, test } from 'vitest';
import { tableMeta } from './table-meta.ts';

test.each([
  [null, undefined],
  [{ from: '2026-11-10', to: '2026-11-10' }, '10-Nov-2026'],
  [{ from: '2026-11-01', to: '2026-11-10' }, '01-Nov-2026 to 10-Nov-2026'],
])('the period of a report for %o is "%s"', (range, period) => {
  expect(tableMeta(range, 'Asia/Kolkata').period).toBe(period);
});

test('a printed report with older figures says when they were loaded', () => {
  const today = { from: '2026-11-10', to: '2026-11-10' };
  expect(tableMeta(today, 'Asia/Kolkata', '2026-11-10T07:30:00Z').period).toBe('10-Nov-2026, as read at 1:00 pm');
});
