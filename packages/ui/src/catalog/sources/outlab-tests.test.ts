/*
 * Checks how outside labs' costs are grouped by test, ranked by profit, turned into text and
 * filtered. The two builders below make small tests and sources, so that each case states only the
 * costs, prices and defaults that matter to it. Amounts are in paise throughout.
 */
import { expect, test } from 'vitest';
import { BLOOD_COUNT, FSH } from '../../../page/made-up-catalog.ts';
import {
  findBetterOutlab,
  listedOutlabTests,
  lowestCostText,
  type OutlabSource,
  type OutlabTest,
  outlabFilterOptions,
  signed,
  sortOutlabsByProfit,
  testsOf,
} from './outlab-tests.ts';

/**
 * The name doubles as `vendorId`, so the filter test below can select an outside lab by the same
 * letter.
 */
const at = (outlab: string, costPaise: number | null, isDefault = false): OutlabSource => ({
  vendorId: outlab,
  outlab,
  costPaise,
  fromDay: null,
  isDefault,
});
/**
 * The default price applies only when the argument is left out. An explicit null stays null and
 * stands for a test without a price.
 */
const outlabTest = (sources: OutlabSource[], pricePaise: number | null = 40_000): OutlabTest => ({
  id: 't',
  shortCode: 'FSH',
  testName: 'Follicle',
  pricePaise,
  sources,
});

test('the costs of several outlabs are grouped by test, and the tests are sorted by name', () => {
  const line = { shortCode: 'X', costPaise: 100, fromDay: '2026-01-01', isDefault: false };
  const tests = testsOf(
    [
      { outlab: { id: 'a', name: 'Anchor' }, costs: [{ ...line, testId: FSH.id, testName: 'FSH' }] },
      {
        outlab: { id: 'm', name: 'Metro' },
        costs: [
          { ...line, testId: FSH.id, testName: 'FSH' },
          { ...line, testId: 'gone', testName: 'Amylase' },
        ],
      },
    ],
    [FSH, BLOOD_COUNT],
  );
  // Amylase has a cost but no catalog entry, so it is kept with a null price. The blood count is
  // in the catalog but has no cost, so it isn't listed.
  expect(tests.map(one => [one.testName, one.pricePaise, one.sources.map(({ outlab }) => outlab)])).toEqual([
    ['Amylase', null, ['Metro']],
    ['FSH', 42_000, ['Anchor', 'Metro']],
  ]);
});

// In the first case the profits are 10,000 at A and 20,000 at B, so the gain is 10,000. Equal
// costs give a gain of 0, which isn't enough for a suggestion.
test.each([
  ['a cheaper outlab', [at('A', 30_000, true), at('B', 20_000)], 40_000, ['B', 10_000]],
  ['a default without a rate', [at('A', null, true), at('B', 30_000)], 40_000, null],
  ['the same cost', [at('A', 30_000), at('B', 30_000, true)], 40_000, null],
  ['the best being the default', [at('A', 20_000, true), at('B', 30_000)], 40_000, null],
  ['no default among them', [at('A', 20_000), at('B', 30_000)], 40_000, null],
  ['no price', [at('A', 30_000, true), at('B', 20_000)], null, null],
])('with %s, another outlab is suggested only if the lab would earn more there', (_, sources, price, better) => {
  const found = findBetterOutlab(outlabTest(sources, price));
  expect(found && [found.to.outlab, found.gain]).toEqual(better);
});

test('outlabs are sorted by the lab’s profit, and those without a rate come last', () => {
  // C and D tie at 30,000 and keep their given order. B loses money but still comes before A,
  // whose profit is unknown.
  const order = sortOutlabsByProfit(outlabTest([at('A', null), at('B', 50_000), at('C', 10_000), at('D', 10_000)]));
  expect(order.map(({ source, profit }) => [source.outlab, profit])).toEqual([
    ['C', 30_000],
    ['D', 30_000],
    ['B', -10_000],
    ['A', null],
  ]);
});

test('profits are shown with a sign, and the row of a test shows its lowest cost', () => {
  expect([15_000, -2050, 0].map(signed)).toEqual(['+₹150', '−₹20.50', '+₹0']);
  // B and C both cost 400 paise. The sort is stable, so the one listed first is named.
  expect(lowestCostText(outlabTest([at('A', 500), at('B', 400), at('C', 400)]))).toBe('From ₹4 at B');
  expect(lowestCostText(outlabTest([at('A', null)]))).toBe('No rate yet');
});

test('the filter shows only the tests of one outlab, and the outlabs’ counts stay the same', () => {
  const tests = [outlabTest([at('A', 1)]), { ...outlabTest([at('A', 1), at('B', 1)]), shortCode: 'CBC' }];
  const listed = listedOutlabTests(tests, { words: '', order: 'code', outlabId: 'B' });
  expect(listed.map(({ shortCode }) => shortCode)).toEqual(['CBC']);
  // C runs no test and drops out. The counts come from `tests`, not from `listed`, so choosing B
  // leaves A at 2.
  const outlabs = ['C', 'B', 'A'].map(id => ({ id, name: id }));
  expect(outlabFilterOptions(outlabs, tests).map(({ id, count }) => [id, count])).toEqual([
    ['A', 2],
    ['B', 1],
  ]);
});
