/*
 * Checks the texts for lab days and for instants in a given time zone. Where a text depends on the
 * current time, the test passes one in, so the day of the run doesn't matter.
 */
import { expect, test } from 'vitest';
import { formatDay, formatReadyAt, formatReadyShort, formatWhen, shortDay } from './time-text.ts';

const KOLKATA = 'Asia/Kolkata';
const NOW = '2026-11-07T20:00:00Z'; // 1:30 am on the 8th in Kolkata

test('a lab day is formatted the same way in every time zone', () => {
  expect(['2026-11-07', '2026-09-30'].map(formatDay)).toEqual(['7 Nov 2026', '30 Sep 2026']);
});

// 18:00 UTC is 11:30 pm on the 7th in Kolkata, so it isn't "today", although `NOW` has the same
// UTC date.
test.each([
  ['2026-11-08T04:30:00Z', '8 Nov 2026, 10:00 am', 'today, 10:00 am', '10:00'],
  ['2026-11-07T18:35:00Z', '8 Nov 2026, 12:05 am', 'today, 12:05 am', '00:05'],
  ['2026-11-07T18:00:00Z', '7 Nov 2026, 11:30 pm', 'Sat, 7 Nov, 11:30 pm', '7 Nov 23:30'],
  ['2026-11-09T06:30:00Z', '9 Nov 2026, 12:00 pm', 'Mon, 9 Nov, 12:00 pm', '9 Nov 12:00'],
])('%s is shown as "%s", and as a ready time as "%s" or "%s"', (instant, when, ready, short) => {
  expect([
    formatWhen(instant, KOLKATA),
    formatReadyAt(instant, NOW, KOLKATA),
    formatReadyShort(instant, new Date(NOW), KOLKATA),
  ]).toEqual([when, ready, short]);
});

// Eleven months after 20 January is 20 December, still ahead, so no year. For 15 January that day
// has passed.
test.each([
  ['2026-12-18', '18 Dec'],
  ['2026-01-20', '20 Jan'],
  ['2026-01-15', '15 Jan 2026'],
  ['2025-12-18', '18 Dec 2025'],
  ['2027-01-05', '5 Jan'],
])('on 18 December 2026, a list shows %s as "%s"', (day, text) => {
  expect(shortDay(day, '2026-12-18')).toBe(text);
});
