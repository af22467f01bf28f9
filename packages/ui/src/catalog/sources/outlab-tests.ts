// The tests that outside labs run for the lab, and the lab's profit on each of them.
import type { CatalogTest, VendorTestCost } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';
import { formatRupees } from '../../words/money-text.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import type { VendorChoice } from './vendors.ts';

export const PROBLEMS: RefusalWords = {
  OFFLINE: 'There is no connection, so nothing was changed. Try again when it is back.',
  FORBIDDEN: 'You don’t have permission to change outlab rates.',
  SOURCE_RETIRED: 'That outlab is no longer used, so tests can’t run there.',
  SOURCE_NOT_FOUND: 'That outlab is no longer there. Refresh to see the latest.',
};

export type OutlabSource = {
  vendorId: string;
  outlab: string;
  costPaise: number | null;
  fromDay: string | null;
  isDefault: boolean;
};

export type OutlabTest = {
  id: string;
  shortCode: string;
  testName: string;
  /** The lab's price in paise, or null if the test isn't in the lab's catalog. */
  pricePaise: number | null;
  /** The outside labs that can run the test, sorted by name. */
  sources: readonly OutlabSource[];
};

export type OutlabCosts = { outlab: VendorChoice; costs: readonly VendorTestCost[] };

/** Groups the outside labs' costs by test. Each test also gets the price that this lab charges for it. */
export function testsOf(byOutlab: readonly OutlabCosts[], catalog: readonly CatalogTest[]): OutlabTest[] {
  const lines = byOutlab.flatMap(({ outlab, costs }) => costs.map(line => ({ outlab, line })));
  const ids = [...new Set(lines.map(({ line }) => line.testId))];
  return ids
    .flatMap((id): OutlabTest[] => {
      const ofTest = lines.filter(({ line }) => line.testId === id);
      const [first] = ofTest;
      if (!first) return [];
      return [
        {
          id,
          shortCode: first.line.shortCode,
          testName: first.line.testName,
          pricePaise: catalog.find(test => test.id === id)?.pricePaise ?? null,
          sources: ofTest.map(({ outlab, line: { costPaise, fromDay, isDefault } }) => ({
            vendorId: outlab.id,
            outlab: outlab.name,
            costPaise,
            fromDay,
            isDefault,
          })),
        },
      ];
    })
    .sort((a, b) => a.testName.localeCompare(b.testName));
}

export const profitOf = ({ pricePaise }: OutlabTest, { costPaise }: OutlabSource): number | null =>
  pricePaise === null || costPaise === null ? null : pricePaise - costPaise;

/** Formats an amount with its sign, as in "+₹150". */
export const signed = (paise: number): string => `${paise < 0 ? '−' : '+'}${formatRupees(Math.abs(paise))}`;

/** Sorts a test's outside labs by the profit of the user's own lab, highest first. */
export const sortOutlabsByProfit = (test: OutlabTest): { source: OutlabSource; profit: number | null }[] =>
  test.sources
    .map(source => ({ source, profit: profitOf(test, source) }))
    .sort((a, b) => (b.profit ?? Number.NEGATIVE_INFINITY) - (a.profit ?? Number.NEGATIVE_INFINITY) || 0);

/**
 * Finds an outside lab that is cheaper than the test's default outside lab. `gain` is the saving per test, in paise. Null if none
 * is known, or if the test doesn't run at an outside lab by default.
 */
export function findBetterOutlab(test: OutlabTest): { from: string; to: OutlabSource; gain: number } | null {
  const lines = sortOutlabsByProfit(test);
  const [best] = lines;
  const usual = lines.find(({ source }) => source.isDefault);
  // If the cost at the default outside lab is unknown, no other lab is suggested, because the other lab might be more expensive.
  if (!best || !usual || best.profit === null || usual.profit === null) return null;
  const gain = best.profit - usual.profit;
  return gain > 0 ? { from: usual.source.outlab, to: best.source, gain } : null;
}

export type RatesView = { words: string; order: 'code' | 'name'; outlabId: string | null };

export const SORTS = [
  { value: 'code', label: 'Short code' },
  { value: 'name', label: 'Name' },
] as const;

const runsAt = ({ sources }: OutlabTest, outlabId: string) => sources.some(({ vendorId }) => vendorId === outlabId);

export function listedOutlabTests(tests: readonly OutlabTest[], { words, order, outlabId }: RatesView): OutlabTest[] {
  const key = (test: OutlabTest) => (order === 'code' ? test.shortCode : test.testName);
  return tests
    .filter(test => outlabId === null || runsAt(test, outlabId))
    .filter(({ shortCode, testName }) => isPartOfName(words, [`${shortCode} ${testName}`]))
    .sort((a, b) => key(a).localeCompare(key(b)));
}

/** The outside labs that run tests for the lab, those with the most tests first. */
export const outlabFilterOptions = (outlabs: readonly VendorChoice[], tests: readonly OutlabTest[]) =>
  outlabs
    .map(({ id, name }) => ({ id, label: name, count: tests.filter(test => runsAt(test, id)).length }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count || a.label.localeCompare(b.label));

export function lowestCostText({ sources }: OutlabTest): string {
  const known = sources.flatMap(({ costPaise, outlab }) => (costPaise === null ? [] : [{ costPaise, outlab }]));
  const lowest = known.toSorted((a, b) => a.costPaise - b.costPaise)[0];
  return lowest ? `From ${formatRupees(lowest.costPaise)} at ${lowest.outlab}` : 'No rate yet';
}
