import type { CatalogTest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useEffect, useRef, useState } from 'react';
import { costNow } from '../sources/current-rate.ts';

/** The cost of each test in paise, by test id. Null means that no cost is known; a test without an entry is still loading. */
export type TestCosts = ReadonlyMap<string, number | null>;

/**
 * Loads what each test costs at the machine or outside lab that runs it. Each cost is loaded once, when its test is first added.
 * If `api` is null, nothing is loaded.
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
    const keep = (id: string, cost: number | null) => setCosts(before => new Map(before).set(id, cost));
    for (const id of testIds) {
      if (asked.current.has(id)) continue;
      asked.current.add(id);
      const test = tests.find(one => one.id === id);
      if (!test) keep(id, null);
      else
        api.testSourceRates(id).then(
          lines => keep(id, costNow(lines, test.defaultSourceId)),
          () => keep(id, null),
        );
    }
  }, [api, tests, testIds]);
  return costs;
}
