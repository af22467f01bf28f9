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

  /**
   * Returns the cost of a test on a day. Null if no cost applies yet on that day. Ignores costs that were added to the server's
   * log after `position`.
   */
  of(testId: string, sourceId: string, day: string, position = Number.POSITIVE_INFINITY): number | null {
    const known = this.#ratesOf(testId, sourceId).filter(({ id }) => this.#takenOf(id).position <= position);
    return rateOn(known, testId, sourceId, day)?.costPaise ?? null;
  }

  /** The log entries that record a cost of the test. `sourceId` is the laboratory machine or outside lab that runs the test. */
  changes(testId: string, sourceId: string): Taken[] {
    return this.#ratesOf(testId, sourceId).map(({ id }) => this.#takenOf(id));
  }

  #ratesOf = (testId: string, sourceId: string): TestSourceRate[] => this.#rates.get(`${testId} ${sourceId}`) ?? [];
}
