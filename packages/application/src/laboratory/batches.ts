import { DomainError } from '@orvane/domain';

/**
 * A test as a screen shows it. `expectedLatestId` is the id of the test's latest record when the screen loaded it, or null if
 * there was none. If the test has a newer record by now, the screen is stale.
 */
export interface SeenTest {
  labTestId: string;
  expectedLatestId: string | null;
}

/** Removes duplicate ids and keeps their order. Throws if the list is empty. */
export function distinct(ids: readonly string[]): string[] {
  return [...notEmpty(new Set(ids))];
}

/** Removes duplicate tests and keeps the first of each. Throws if the list is empty. */
export function distinctTests(tests: readonly SeenTest[]): SeenTest[] {
  const byId = new Map<string, SeenTest>();
  for (const test of tests) {
    if (!byId.has(test.labTestId)) byId.set(test.labTestId, test);
  }
  return [...notEmpty(byId).values()];
}

function notEmpty<Batch extends { size: number }>(batch: Batch): Batch {
  if (batch.size === 0) throw new DomainError('NO_TESTS', 'Choose at least one test.');
  return batch;
}
