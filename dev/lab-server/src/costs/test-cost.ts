import type { ServerEntry } from '../lab.ts';
import type { TestSourceRate } from '../setup.ts';

const at =
  (testId: string, sourceId: string) =>
  (rate: TestSourceRate): boolean =>
    rate.testId === testId && rate.sourceId === sourceId;

/** What a test costs at a machine or outside lab on a day: the latest rate that had begun by that day, or null. */
export function rateOn(rates: readonly TestSourceRate[], testId: string, sourceId: string, day: string): TestSourceRate | null {
  const begun = rates.filter(rate => at(testId, sourceId)(rate) && rate.fromDay <= day);
  return begun.reduce<TestSourceRate | null>((latest, rate) => (latest && latest.fromDay > rate.fromDay ? latest : rate), null);
}

/** The cost of a test to show in a list: today's cost, or else the first future cost. */
export function rateToShow(
  rates: readonly TestSourceRate[],
  testId: string,
  sourceId: string,
  today: string,
): TestSourceRate | null {
  const toCome = rates.filter(at(testId, sourceId)).sort((a, b) => a.fromDay.localeCompare(b.fromDay));
  return rateOn(rates, testId, sourceId, today) ?? toCome[0] ?? null;
}

/** This log entry shows when a cost was added. Months that were closed before then don't change. */
export const makeRateAddedEntry = (rate: TestSourceRate): ServerEntry => ({
  aggregateType: 'test-source-rate',
  aggregateId: rate.id,
  type: 'TestSourceRateAdded',
  payload: rate,
});
