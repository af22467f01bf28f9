import { DomainError } from '@orvane/domain';

/** A test as a screen last showed it: with the latest record that it saw, null for none. */
export interface SeenTest {
  labTestId: string;
  expectedLatestId: string | null;
}

/** The ids of a batch, each once, in the order first given. */
export function distinct(ids: readonly string[]): string[] {
  return [...notEmpty(new Set(ids))];
}

/** The tests of a batch, each once, as it was first given. */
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
