import { expect, test } from 'vitest';
import { calendarDate, localParts } from './zoned-time.ts';

test.each([
  ['2025-03-31T20:00:00Z', 'Asia/Kolkata', '2025-04-01'],
  ['2025-03-31T20:00:00Z', 'UTC', '2025-03-31'],
  ['2025-04-01T01:30:00+05:30', 'UTC', '2025-03-31'],
  // Daylight saving begins on 9 March in New York, so the same UTC time falls on another local day a week later.
  ['2025-03-08T04:30:00Z', 'America/New_York', '2025-03-07'],
  ['2025-03-15T04:30:00Z', 'America/New_York', '2025-03-15'],
])('%s in %s is on %s', (instant, timeZone, day) => {
  expect(calendarDate(instant, timeZone)).toBe(day);
  expect(calendarDate(new Date(instant), timeZone)).toBe(day);
});

test('five minutes after midnight is hour 0', () => {
  expect(localParts('2026-11-07T18:35:00Z', 'Asia/Kolkata')).toEqual({ year: 2026, month: 11, day: 8, hour: 0, minute: 5 });
});

test('an invalid date or an unknown time zone throws an error', () => {
  expect(() => calendarDate('yesterday', 'UTC')).toThrow(RangeError);
  expect(() => calendarDate('2025-03-31T20:00:00Z', 'Asia/Nowhere')).toThrow(RangeError);
});
