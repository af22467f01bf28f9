import type { CatalogTest } from '@orvane/contracts';
import { count } from '../../words/count.ts';
import { shareOf } from '../figure-row.tsx';
import { priceText } from '../price-text.ts';
import { sumRecordedCosts, type TestCosts } from './use-test-costs.ts';

/** Splits the typed text into short codes, at spaces, commas and semicolons. */
export const wordsOf = (typed: string): string[] => typed.split(/[\s,;]+/).filter(Boolean);

/** Says how much the patient saves with the package and, if the costs are given, what the lab earns. */
export function packagePriceSummary(pricePaise: number, tests: readonly CatalogTest[], costs: TestCosts | null): string {
  const total = tests.reduce((sum, test) => sum + test.pricePaise, 0);
  const saving = total - pricePaise;
  const parts = [
    `Package price ${priceText(pricePaise)}`,
    saving >= 0
      ? `saves the patient ${priceText(saving)}${total > 0 ? ` (${shareOf(saving, total)}%)` : ''}`
      : `costs the patient ${priceText(-saving)} more than the tests one by one`,
  ];
  if (costs) parts.push(...earningsOf(pricePaise, tests, costs));
  return parts.join(' · ');
}

/** Says what the lab earns or loses with the package, or that costs couldn't be read. Says nothing while a cost is loading. */
function earningsOf(pricePaise: number, tests: readonly CatalogTest[], costs: TestCosts): string[] {
  const cost = sumRecordedCosts(tests, costs);
  if (cost === undefined) return [];
  const countWith = (state: null | 'unread') => tests.filter(({ id }) => costs.get(id) === state).length;
  if (cost === null) return [`${count(countWith('unread'), 'cost', 'costs')} could not be read`];
  const earned = pricePaise - cost;
  const unknown = countWith(null);
  const caveat = unknown === 0 ? '' : ` (${count(unknown, 'test has no cost', 'tests have no cost')})`;
  return [`${earned >= 0 ? 'earns' : 'loses'} ${priceText(Math.abs(earned))}${caveat}`];
}
