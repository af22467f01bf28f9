/*
 * Checks the texts at the values where their wording changes, with fixed times so that the results
 * don't depend on the clock.
 */
import { expect, test } from 'vitest';
import { askedAt, LONG_WAIT_MS, shareOf, waited, waitedMs } from './request-texts.ts';

const PLACED = { placedAt: '2026-10-31T05:42:00Z' };
const after = (minutes: number) => new Date(Date.parse(PLACED.placedAt) + minutes * 60_000);

// Times are rounded down: 179 minutes are 2 h, and 1439 are 23 h. A negative wait, from a clock
// that is behind, counts as 0.
test.each([
  [-5, '0 min', false],
  [29.99, '29 min', false],
  [30, '30 min', true],
  [59.9, '59 min', true],
  [179, '2 h', true],
  [24 * 60 - 1, '23 h', true],
  [24 * 60, '31 Oct', true],
])('the waiting time of a request after %d minutes is shown as "%s"', (minutes, words, isLong) => {
  const now = after(minutes);
  expect([waited(PLACED, now, 'Asia/Kolkata'), waitedMs(PLACED, now) >= LONG_WAIT_MS]).toEqual([words, isLong]);
});

test('the time of a request is shown in the time zone of the lab', () => {
  expect(askedAt(PLACED, 'Asia/Kolkata')).toBe('11:12 am, 31 Oct 2026');
});

// 10,000 of 30,000 paise gives 3333 hundredths of a percent after rounding.
test.each([
  [50_000, 10_000, '20% of '],
  [30_000, 10_000, '33.33% of '],
  [0, 0, ''],
])('the share for a price of %i and a discount of %i paise is shown as "%s"', (grossPaise, discountPaise, share) => {
  expect(shareOf({ grossPaise, discountPaise })).toBe(share);
});
