/*
 * Checks the printed form of times, amounts and ages with fixed inputs, mostly at the edges where
 * a format changes.
 */
import { expect, test } from 'vitest';
import { formatAgeSex, formatDateTime, formatPaise } from './formats.ts';

// In the third case, 18:30 UTC is midnight of the next day in Kolkata, and hour 0 prints as 12.
test.each([
  ['2026-11-08T15:05:00+05:30', '08-Nov-2026 3:05 pm'],
  // The same moment, written with another UTC offset.
  ['2026-11-08T09:35:00Z', '08-Nov-2026 3:05 pm'],
  ['2026-09-07T18:30:00Z', '08-Sep-2026 12:00 am'],
  ['2026-01-01T12:00:00+05:30', '01-Jan-2026 12:00 pm'],
])('%s reads %s', (instant, text) => {
  expect(formatDateTime(instant, 'Asia/Kolkata')).toBe(text);
});

// For -5 the rupee part is 0, so the minus sign must come from the paise.
test.each([
  [12_345_678, '1,23,456.78'],
  [123_456_789_012, '1,23,45,67,890.12'],
  [100_000, '1,000.00'],
  [99_999, '999.99'],
  [0, '0.00'],
  [-0, '0.00'],
  [-5, '-0.05'],
  [-99, '-0.99'],
])('%i paise are %s rupees', (paise, text) => {
  expect(formatPaise(paise)).toBe(text);
});

// Only the value 1 drops the plural "s"; 0 keeps it.
test.each([
  [{ value: 33, unit: 'years' }, 'female', '33 Years / Female'],
  [{ value: 1, unit: 'months' }, 'male', '1 Month / Male'],
  [{ value: 0, unit: 'days' }, 'other', '0 Days / Other'],
] as const)('the age %o and the sex %s are written as %s', (age, sex, text) => {
  expect(formatAgeSex({ age, sex })).toBe(text);
});
