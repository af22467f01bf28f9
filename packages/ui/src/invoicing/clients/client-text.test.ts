/*
 * Checks the list of months offered for statements, the last day of a month and the short form of
 * a day.
 */
import { expect, test } from 'vitest';
import { lastDay } from '../../finance/report-days.ts';
import { dayText, monthsUpTo } from './client-text.ts';

test('statements can be issued for two years, the latest month first', () => {
  // The current month counts as one of the 24, so the oldest is 23 months back: March 2024.
  const months = monthsUpTo('2026-02');
  expect(months).toHaveLength(24);
  expect([months[0], months[2], months.at(-1)]).toEqual([
    { value: '2026-02', label: 'February 2026' },
    { value: '2025-12', label: 'December 2025' },
    { value: '2024-03', label: 'March 2024' },
  ]);
});

test('the last day of a month is right, in leap years too', () => {
  expect(['2028-02', '2026-02', '2026-11'].map(lastDay)).toEqual(['2028-02-29', '2026-02-28', '2026-11-30']);
  expect(dayText('2026-11-08')).toBe('8 Nov 2026');
});
