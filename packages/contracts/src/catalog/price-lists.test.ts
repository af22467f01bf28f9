import { expect, it } from 'vitest';
import { priceListRequestSchema } from './price-lists.ts';

const row = { shortCode: ' HB ', pricePaise: 100_000_001 };

it('short codes in a price list are read without the spaces around them', () => {
  expect(priceListRequestSchema.parse({ rows: [row] })).toEqual({ rows: [{ ...row, shortCode: 'HB' }] });
});

it.each([
  ['no rows', []],
  ['5001 rows', Array(5001).fill(row)],
  ['a blank short code', [{ ...row, shortCode: '  ' }]],
])('refuses a price list with %s', (_, rows) => {
  expect(priceListRequestSchema.safeParse({ rows }).success).toBe(false);
});
