import { expect, it } from 'vitest';
import { removeRoundingError } from './amounts.ts';

it('reads every price as it was typed, although the workbook stores it with 17 digits', () => {
  const prices = Array.from({ length: 100_000 }, (_, index) => (index + 1) / 100);
  expect(prices.filter(price => removeRoundingError(price.toPrecision(17)) !== String(price))).toEqual([]);
});

it.each([
  ['33.299999999999997', '33.3'],
  ['5.8000000000000003E-1', '0.58'],
  ['-0.30000000000000004', '-0.3'],
  ['1E3', '1000'],
  ['600.50', '600.50'],
  ['123456.78', '123456.78'],
  ['46351', '46351'],
  ['12345678901234567890', '12345678901234567890'],
  ['1E-9', '1E-9'],
  ['1E999', '1E999'],
  ['', ''],
  ['1.2.3', '1.2.3'],
])('reads %j as %j', (stored, read) => {
  expect(removeRoundingError(stored)).toBe(read);
});
