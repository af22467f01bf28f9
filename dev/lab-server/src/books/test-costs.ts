// What tests cost the lab where they run, by the dated rates of each source.

export interface TestSourceRate {
  id: string;
  testId: string;
  sourceId: string;
  costPaise: number;
  fromDay: string;
}

export class TestCosts {
  /** By test and source, the latest to begin first. */
  readonly #rates: Map<string, TestSourceRate[]>;
  /** The place in the log at which a rate was added. */
  readonly #positionOf: (rateId: string) => number;

  constructor(rates: readonly TestSourceRate[], positionOf: (rateId: string) => number) {
    const latestFirst = rates.toSorted((a, b) => (a.fromDay < b.fromDay ? 1 : -1));
    this.#rates = Map.groupBy(latestFirst, ({ testId, sourceId }) => `${testId} ${sourceId}`);
    this.#positionOf = positionOf;
  }

  /** The latest rate that began by the day, or null; `position` leaves out what was added later. */
  of(testId: string, sourceId: string, day: string, position = Number.POSITIVE_INFINITY): number | null {
    const rates = this.#rates.get(`${testId} ${sourceId}`) ?? [];
    return rates.find(rate => rate.fromDay <= day && this.#positionOf(rate.id) <= position)?.costPaise ?? null;
  }

  /** Where in the log a test's cost at a source may have changed. */
  positions(testId: string, sourceId: string): number[] {
    return (this.#rates.get(`${testId} ${sourceId}`) ?? []).map(({ id }) => this.#positionOf(id));
  }
}
