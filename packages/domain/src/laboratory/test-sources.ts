// Where a test runs: on equipment in the lab or at an outlab.
import type { LabTestLog, ReportSetup, TestSources } from '@orvane/contracts';

type MoveType = 'LabTestSourceChanged';
type SourceRecord = { id: string; occurredAt: string } & (
  | { type: MoveType; sourceId: string }
  | { type: Exclude<LabTestLog['type'], MoveType> }
);

/**
 * The source where a test runs now: the one saved at invoicing, or the one it was last moved to. Moves from several computers
 * arrive in any order, so the latest time wins. For equal times the higher id wins, as on the lab's server.
 */
export function currentSource(stamped: string, log: readonly SourceRecord[]): string {
  let latest = { sourceId: stamped, at: Number.NEGATIVE_INFINITY, id: '' };
  for (const record of log) {
    if (record.type !== 'LabTestSourceChanged') continue;
    const move = { sourceId: record.sourceId, at: Date.parse(record.occurredAt), id: record.id.toLowerCase() };
    if (move.at > latest.at || (move.at === latest.at && move.id > latest.id)) latest = move;
  }
  return latest.sourceId;
}

/** The sources where a catalog test may run, or null if the setup has no entry for the test. */
export function sourcesOf(testId: string, { testSources }: Pick<ReportSetup, 'testSources'>): Omit<TestSources, 'testId'> | null {
  const sources = testSources?.find(entry => entry.testId === testId);
  return sources ? { defaultSourceId: sources.defaultSourceId, sourceIds: [...sources.sourceIds] } : null;
}
