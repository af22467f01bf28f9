import { expect, test } from 'vitest';
import { findUnusualSalesDirection } from './find-unusual-sales-direction.ts';

const DAYS = 2;

// Amounts are in rupees per day. 1150 is exactly 15% above 1000, but the fraction 1.15 × 1000 would be slightly less than 1150.
test.each([
  [1150, 1000, null],
  [1150.01, 1000, 'up'],
  [850, 1000, null],
  [849.99, 1000, 'down'],
  [0, 0, null],
  [10, -5, null],
])('sales of ₹%d, with a daily average of ₹%d, show the trend "%s"', (day, average, trend) => {
  expect(findUnusualSalesDirection(Math.round(day * 100), average * 100 * DAYS, DAYS)).toBe(trend);
});
