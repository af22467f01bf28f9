import { DomainError } from '@orvane/domain';

/**
 * `expectedLatestId` is the id of the test's latest record when the screen loaded the test, or null for none. If a newer record
 * exists, changes are refused. Records that can't conflict, such as a user taking over the test, are ignored.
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
