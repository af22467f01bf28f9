// Finds what a test costs at the machine or outside lab that runs it. The costs have dates from which they apply.
import { rateOn } from '../costs/test-cost.ts';
import type { TestSourceRate } from '../setup.ts';
import type { Taken } from './records.ts';

export class TestCosts {
  readonly #rates: Map<string, TestSourceRate[]>;
  readonly #takenOf: (rateId: string) => Taken;

  constructor(rates: readonly TestSourceRate[], takenOf: (rateId: string) => Taken) {
    this.#rates = Map.groupBy(rates, ({ testId, sourceId }) => `${testId} ${sourceId}`);
    this.#takenOf = takenOf;
  }

  /** Returns the cost of a test on a day, or null. Ignores costs that come after `position` in the server's log. */
  of(testId: string, sourceId: string, day: string, position = Number.POSITIVE_INFINITY): number | null {
    const known = this.#ratesOf(testId, sourceId).filter(({ id }) => this.#takenOf(id).position <= position);
    return rateOn(known, testId, sourceId, day)?.costPaise ?? null;
  }

  /** The log entries that may have changed what a test costs at this machine or outside lab. */
  changes(testId: string, sourceId: string): Taken[] {
    return this.#ratesOf(testId, sourceId).map(({ id }) => this.#takenOf(id));
  }

  #ratesOf = (testId: string, sourceId: string): TestSourceRate[] => this.#rates.get(`${testId} ${sourceId}`) ?? [];
}
