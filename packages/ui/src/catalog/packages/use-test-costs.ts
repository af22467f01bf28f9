import type { CatalogTest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useEffect, useRef, useState } from 'react';
import { currentOrNextCostPaise } from '../sources/current-rate.ts';

/**
 * The costs in paise, by test id. Null means that no cost is recorded, and 'unread' that the request failed. Costs still loading
 * have no entry.
 */
export type TestCosts = ReadonlyMap<string, number | null | 'unread'>;

/**
 * Adds up the costs of the tests. Returns undefined while a cost is loading, and null if a cost couldn't be loaded. Tests without
 * a recorded cost count as 0.
 */
export function sumRecordedCosts(tests: readonly Pick<CatalogTest, 'id'>[], costs: TestCosts): number | null | undefined {
  let total = 0;
  let isUnread = false;
  for (const { id } of tests) {
    const cost = costs.get(id);
    if (cost === undefined) return undefined;
    if (cost === 'unread') isUnread = true;
    else total += cost ?? 0;
  }
  return isUnread ? null : total;
}

/**
 * Loads what each test costs at the machine or outside lab that runs it. A test's cost is loaded only once, when its id first
 * appears in `testIds`. If `api` is null, nothing is loaded.
 */
export function useTestCosts(
  api: Pick<Bridge, 'testSourceRates'> | null,
  tests: readonly CatalogTest[],
  testIds: readonly string[],
): TestCosts {
  const [costs, setCosts] = useState<TestCosts>(new Map());
  const asked = useRef(new Set<string>());
  useEffect(() => {
    if (!api) return;
    const keep = (id: string, cost: number | null | 'unread') => setCosts(before => new Map(before).set(id, cost));
    for (const id of testIds) {
      if (asked.current.has(id)) continue;
      asked.current.add(id);
      const test = tests.find(one => one.id === id);
      if (!test) keep(id, null);
      else
        api.testSourceRates(id).then(
          lines => keep(id, currentOrNextCostPaise(lines, test.defaultSourceId)),
          () => keep(id, 'unread'),
        );
    }
  }, [api, tests, testIds]);
  return costs;
}
