// What tests cost the lab where they run, by the dated rates of each source.
import type { TestSourceRate } from '../setup.ts';
import type { Taken } from './records.ts';

export class TestCosts {
  /** By test and source, the latest to begin first. */
  readonly #rates: Map<string, TestSourceRate[]>;
  readonly #takenOf: (rateId: string) => Taken;

  constructor(rates: readonly TestSourceRate[], takenOf: (rateId: string) => Taken) {
    const latestFirst = rates.toSorted((a, b) => (a.fromDay < b.fromDay ? 1 : -1));
    this.#rates = Map.groupBy(latestFirst, ({ testId, sourceId }) => `${testId} ${sourceId}`);
    this.#takenOf = takenOf;
  }

  /** The latest rate that began by the day, or null; `position` leaves out what was added later. */
  of(testId: string, sourceId: string, day: string, position = Number.POSITIVE_INFINITY): number | null {
    const rates = this.#rates.get(`${testId} ${sourceId}`) ?? [];
    return rates.find(rate => rate.fromDay <= day && this.#takenOf(rate.id).position <= position)?.costPaise ?? null;
  }

  /** When a test's cost at a source may have changed. */
  changes(testId: string, sourceId: string): Taken[] {
    return (this.#rates.get(`${testId} ${sourceId}`) ?? []).map(({ id }) => this.#takenOf(id));
  }
}
