import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { divideHalfUp, percentOf, percentOfToRupee } from './money-rounding.ts';
import { readyAt } from './ready-at.ts';
import { type DiscountValue, decidedTotals, discountPaise, itemPrice, patientInvoiceTotals, withinLimit } from './totals.ts';

const paise = fc.integer({ min: 0, max: 10 ** 12 });
const basisPoints = fc.integer({ min: 0, max: 10_000 });
const discounts = fc.option(
  fc.oneof(
    fc.record({ kind: fc.constant('percent' as const), basisPoints }),
    fc.record({ kind: fc.constant('amount' as const), amountPaise: paise }),
  ),
);

describe('shares of an amount', () => {
  it.each([
    [999, 500, 50],
    [1, 5000, 1],
    [1, 4999, 0],
    // The product is above 2^53, where a plain number would lose digits.
    [900_719_925_474_099, 9999, 900_629_853_481_552],
  ])('%i paise at %i basis points is %i to the paisa', (amount, bp, share) => expect(percentOf(amount, bp)).toBe(share));

  it.each([
    [12_345, 9000, 11_100],
    [1100, 5000, 600],
    // The exact share is 49.995 paise, which rounds to 0 rupees. If it were first rounded to 50 paise, it would become 1 rupee.
    [9999, 50, 0],
    [4999, 10_000, 5000],
    [14_949, 10_000, 14_900],
  ])('%i paise at %i basis points is %i to the rupee', (amount, bp, share) => expect(percentOfToRupee(amount, bp)).toBe(share));

  it('rounds to the nearest whole number, halves up, whatever the size', async () => {
    await fc.assert(
      fc.property(fc.bigInt({ min: 0n, max: 10n ** 18n }), fc.bigInt({ min: 1_000n, max: 10n ** 6n }), (n, d) => {
        const twiceOff = 2n * (BigInt(divideHalfUp(n, d)) * d - n);
        return twiceOff > -d && twiceOff <= d;
      }),
    );
  });
});

describe('the price of an item', () => {
  it.each([
    ["the client's own price for the item", { itemRate: { kind: 'price', pricePaise: 0 }, clientPercentOffBp: 1000 }, 0],
    [
      "the list price less the client's percentage for the item",
      { itemRate: { kind: 'percent-off', basisPoints: 1000 }, clientPercentOffBp: 5000 },
      11_100,
    ],
    ["the list price less the client's general percentage", { itemRate: null, clientPercentOffBp: 1000 }, 11_100],
    ['in whole rupees when the percentage off is 0', { itemRate: null, clientPercentOffBp: 0 }, 12_300],
    ['the list price when the client has no rate', { itemRate: null, clientPercentOffBp: null }, 12_345],
  ] as const)('is %s', (_, rates, price) => expect(itemPrice({ listPricePaise: 12_345, ...rates })).toBe(price));
});

describe('a discount', () => {
  it.each<[string, number, DiscountValue, number]>([
    ['a percentage is rounded to whole rupees', 12_345, { kind: 'percent', basisPoints: 1000 }, 1200],
    ['a percentage that rounds above the gross is cut to the gross', 12_350, { kind: 'percent', basisPoints: 10_000 }, 12_350],
    ['a percentage that rounds below the gross leaves some paise due', 12_349, { kind: 'percent', basisPoints: 10_000 }, 12_300],
    ['an amount above the gross is cut to the gross', 500, { kind: 'amount', amountPaise: 501 }, 500],
  ])('%s', (_, gross, discount, off) => expect(discountPaise(gross, discount)).toBe(off));

  it.each([
    [0, 0, 0, true],
    [1, 1000, 0, false],
    [100, 1000, 1000, true],
    [101, 1000, 1000, false],
    // 10,100 paise is ten per cent of 1005 rupees, rounded up to the rupee. That is above a limit of ten per cent.
    [10_100, 100_500, 1000, false],
  ])('of %i on %i is within a limit of %i basis points: %s', (off, gross, limit, within) =>
    expect(withinLimit(off, gross, limit)).toBe(within),
  );
});

describe('the totals of an invoice', () => {
  it('tax applies to the gross less the discount; neither tax nor discount applies to the service charge', () => {
    const charges = { itemPrices: [45_000, 55_000], serviceChargePaise: 5000, taxRateBp: 1800 };
    expect(patientInvoiceTotals({ ...charges, discount: { kind: 'percent', basisPoints: 1250 } })).toEqual({
      grossPaise: 100_000,
      discountPaise: 12_500,
      taxPaise: 15_750,
      totalPaise: 108_250,
    });
  });

  it('always add up, and a refused discount gives the same totals as no discount', async () => {
    const charges = fc.record({
      itemPrices: fc.array(paise, { maxLength: 20 }),
      discount: discounts,
      serviceChargePaise: paise,
      taxRateBp: basisPoints,
    });
    await fc.assert(
      fc.property(charges, given => {
        const totals = patientInvoiceTotals(given);
        expect(totals.grossPaise - totals.discountPaise + totals.taxPaise + given.serviceChargePaise).toBe(totals.totalPaise);
        expect(totals.discountPaise).toBeLessThanOrEqual(totals.grossPaise);

        const saved = { ...totals, serviceChargePaise: given.serviceChargePaise, taxRateBp: given.taxRateBp };
        expect(decidedTotals(saved, 'approved')).toEqual(totals);
        expect(decidedTotals(saved, null)).toEqual(totals);
        expect(decidedTotals(saved, 'refused')).toEqual(patientInvoiceTotals({ ...given, discount: null }));
      }),
    );
  });
});

describe('when an order is ready', () => {
  it.each([
    [[null, 30, 120], '2025-03-10T08:30:00.000Z'],
    [[0], '2025-03-10T06:30:00.000Z'],
    [[Number.MAX_SAFE_INTEGER], '9999-12-31T23:59:59.999Z'],
    [[null], null],
    [[], null],
  ])('with the targets %j it is %s', (targets, ready) => expect(readyAt('2025-03-10T12:00:00+05:30', targets)).toBe(ready));
});
