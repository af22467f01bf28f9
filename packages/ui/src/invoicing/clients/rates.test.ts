/*
 * Checks the rate functions and the item search with plain values, without a server or rendering.
 * The table of typed rates runs each text through `reading`, `rateAmount`, `differenceText` and
 * back through `typedOf`.
 */
import { expect, test } from 'vitest';
import { averageDiscountPercent, differenceText, type RateUnit, rateAmount, reading, typedOf } from './rates.ts';
import { suggestActiveCatalogItems } from './use-items.ts';

// The columns are unit, typed text, list price in paise and expected words. In the first row,
// 12.5% off 45000 gives 39400, a whole number of rupees. The difference is 5600 paise, and 5600 ×
// 100 / 45000 = 12.4, shown as 12%.
test.each<[RateUnit, string, number | null, string]>([
  ['%', '12.5', 45_000, '= 39400 −₹56 · 12% off'],
  ['₹', '400', 45_000, '= 40000 −₹50 · 11% off'],
  ['₹', '450', 45_000, '= 45000 Same as list'],
  ['₹', '500', 45_000, 'Above list price'],
  ['₹', '500', null, '= 50000 null'],
  ['%', '57.5', 100_000, '= 42500 −₹575 · 58% off'],
  ['%', '20', null, '= null null'],
  ['%', '12.', 10_000, '= 8800 −₹12 · 12% off'],
  ['%', '100', 45_000, 'Must be under 100%'],
  ['%', '12.345', 45_000, 'Use at most two decimals'],
  ['₹', '.5', 45_000, 'Use at most two decimals'],
  ['₹', '0', 45_000, 'Must be more than 0'],
  ['₹', '', 45_000, 'Enter a rate'],
  ['₹', '1.2.3', 45_000, 'Enter a rate'],
  ['₹', '1,500', 200_000, '= 150000 −₹500 · 25% off'],
  ['₹', '8,5', 45_000, 'Enter a rate'],
  ['₹', '-5', 45_000, 'Must be more than 0'],
  ['%', '1,5', 45_000, 'Enter a rate'],
])('reads %s %s for a list price of %s as: %s', (unit, typed, listPrice, words) => {
  const read = reading({ unit, typed }, listPrice);
  if ('problem' in read) expect(read.problem).toBe(words);
  else {
    const amount = rateAmount(read.rate, listPrice);
    expect(`= ${amount} ${differenceText(listPrice, amount)}`).toBe(words);
    // A valid rate must survive the way back to text, without a final point or the comma: "12."
    // returns as "12" and "1,500" as "1500".
    expect(typedOf(read.rate)).toEqual({ unit, typed: typed.replace(/\.$|,/, '') });
  }
});

// The shares are 20 and 0, so the average is 10. The item that is null doesn't count in the
// divisor either.
test('the average discount leaves out items without a list price', () => {
  const item = { shortCode: 'HB', name: 'Haemoglobin', listPricePaise: 10_000 };
  const off = { kind: 'percent-off', basisPoints: 2000 } as const;
  const same = { kind: 'price', pricePaise: 10_000 } as const;
  expect(
    averageDiscountPercent([
      { rate: off, item },
      { rate: same, item },
      { rate: off, item: null },
    ]),
  ).toBe(10);
  // With no share left, the result is 0 instead of a division by zero.
  expect(averageDiscountPercent([{ rate: off, item: null }])).toBe(0);
});

test('a search lists an exact code first, then names, and at most ten items', () => {
  const item = (shortCode: string, name: string, active = true) =>
    ({ kind: 'test', itemId: shortCode, shortCode, name, pricePaise: 1, active }) as const;
  const items = [item('TSHR', 'Receptor'), item('FT', 'Free TSH panel'), item('TSH', 'Thyrotropin'), item('XTSH', 'Other')];
  // XTSH is missing because a code must start with the typed text, and its name doesn't contain
  // it.
  expect(suggestActiveCatalogItems(items, ' tsh ').map(({ shortCode }) => shortCode)).toEqual(['TSH', 'FT', 'TSHR']);
  // The typed text is the code of an inactive item, so even the active TSH and TSHR are not
  // suggested.
  expect(suggestActiveCatalogItems([...items, item('T', 'No longer sold', false)], 't')).toEqual([]);
  expect(
    suggestActiveCatalogItems(
      Array.from({ length: 12 }, (_, n) => item(`A${n}`, 'A')),
      'a',
    ),
  ).toHaveLength(10);
});
