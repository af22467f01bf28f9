/*
 * Checks the trend's two bounds: exactly 15% off the average gives null, and one paisa a day
 * further gives a direction.
 */
import { expect, test } from 'vitest';
import { dayTrend } from './day-trend.ts';

const DAYS = 2;

// In rupees a day; as fractions, 1.15 × 1000 lies below 1150.
test.each([
  [1150, 1000, null],
  [1150.01, 1000, 'up'],
  [850, 1000, null],
  [849.99, 1000, 'down'],
  [0, 0, null],
  [10, -5, null],
])('₹%d beside an average of ₹%d', (day, average, trend) => {
  expect(dayTrend(Math.round(day * 100), average * 100 * DAYS, DAYS)).toBe(trend);
});
