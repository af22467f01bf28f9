// Where a test runs: on equipment in the lab or at an outlab.
import type { LabTestLog, ReportSetup, TestSources } from '@orvane/contracts';

type MoveType = 'LabTestSourceChanged';
type SourceRecord = { id: string; occurredAt: string } & (
  | { type: MoveType; sourceId: string }
  | { type: Exclude<LabTestLog['type'], MoveType> }
);

/**
 * Where a test runs now: the source stamped on it at invoicing, or the one it was last moved to. Moves come from several
 * computers in any order, so time decides, and at the same instant the higher id, as the lab's server has it.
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

/** Where a catalog test may run, or null when the setup doesn't say. */
export function sourcesOf(testId: string, { testSources }: Pick<ReportSetup, 'testSources'>): Omit<TestSources, 'testId'> | null {
  const sources = testSources?.find(entry => entry.testId === testId);
  return sources ? { defaultSourceId: sources.defaultSourceId, sourceIds: [...sources.sourceIds] } : null;
}
