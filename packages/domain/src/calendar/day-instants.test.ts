import { expect, test } from 'vitest';
import { firstWholeDay, rangeInstants } from './day-instants.ts';

test.each([
  ['Asia/Kolkata', '2026-11-08', '2026-11-08', '2026-11-07T18:30:00.000Z', '2026-11-08T18:29:59.999Z'],
  ['UTC', '2026-12-31', '2026-12-31', '2026-12-31T00:00:00.000Z', '2026-12-31T23:59:59.999Z'],
  // Daylight saving begins on 8 March and ends on 1 November, so these days have 23 and 25 hours.
  ['America/New_York', '2026-03-08', '2026-03-08', '2026-03-08T05:00:00.000Z', '2026-03-09T03:59:59.999Z'],
  ['America/New_York', '2026-11-01', '2026-11-02', '2026-11-01T04:00:00.000Z', '2026-11-03T04:59:59.999Z'],
  ['Pacific/Auckland', '2026-04-05', '2026-04-05', '2026-04-04T11:00:00.000Z', '2026-04-05T11:59:59.999Z'],
  // Daylight saving begins at midnight on these days, so they start at 01:00.
  ['Africa/Cairo', '2026-04-24', '2026-04-24', '2026-04-23T22:00:00.000Z', '2026-04-24T20:59:59.999Z'],
  ['America/Santiago', '2026-09-06', '2026-09-06', '2026-09-06T04:00:00.000Z', '2026-09-07T02:59:59.999Z'],
])('in %s the days %s to %s run from %s to %s', (timeZone, from, to, first, last) => {
  expect(rangeInstants({ from, to }, timeZone)).toEqual({ from: first, to: last });
});

test.each([
  ['2026-11-07T18:30:00.000Z', '2026-11-08'],
  ['2026-11-07T18:30:00.001Z', '2026-11-09'],
  ['2026-12-31T09:00:00.000Z', '2027-01-01'],
])('the first whole day from %s on is %s', (instant, day) => {
  expect(firstWholeDay(instant, 'Asia/Kolkata')).toBe(day);
});
