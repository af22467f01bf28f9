import type { ServerEntry } from '../lab.ts';
import type { TestSourceRate } from '../setup.ts';

const at =
  (testId: string, sourceId: string) =>
  (rate: TestSourceRate): boolean =>
    rate.testId === testId && rate.sourceId === sourceId;

/**
 * Returns what a test costs on a day. `sourceId` is the laboratory machine or outside lab that runs the test. Null if no cost
 * applies yet on that day.
 */
export function rateOn(rates: readonly TestSourceRate[], testId: string, sourceId: string, day: string): TestSourceRate | null {
  const begun = rates.filter(rate => at(testId, sourceId)(rate) && rate.fromDay <= day);
  return begun.reduce<TestSourceRate | null>((latest, rate) => (latest && latest.fromDay > rate.fromDay ? latest : rate), null);
}

/** The cost that a list shows for a test: today's cost, or else the first future cost. */
export function rateToShow(
  rates: readonly TestSourceRate[],
  testId: string,
  sourceId: string,
  today: string,
): TestSourceRate | null {
  const toCome = rates.filter(at(testId, sourceId)).sort((a, b) => a.fromDay.localeCompare(b.fromDay));
  return rateOn(rates, testId, sourceId, today) ?? toCome[0] ?? null;
}

/** The log entry for a new cost of a test. Months that were closed earlier ignore this cost, and don't change. */
export const makeRateAddedEntry = (rate: TestSourceRate): ServerEntry => ({
  aggregateType: 'test-source-rate',
  aggregateId: rate.id,
  type: 'TestSourceRateAdded',
  payload: rate,
});
