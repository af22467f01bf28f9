// Finds the equipment or outside lab that runs a test.
import type { LabTestLog, ReportSetup, TestSources } from '@orvane/contracts';

type MoveType = 'LabTestSourceChanged';
type SourceRecord = { id: string; occurredAt: string } & (
  | { type: MoveType; sourceId: string }
  | { type: Exclude<LabTestLog['type'], MoveType> }
);

/**
 * The equipment or outside lab that runs a test now: the one saved with the invoice, or the one to which the test was last moved.
 * Moves from several computers arrive in any order, so the latest time wins. For equal times the higher id wins, as on the lab's
 * server.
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

/** The equipment and outside labs that can run a catalog test, or null if the setup has no entry for the test. */
export function sourcesOf(testId: string, { testSources }: Pick<ReportSetup, 'testSources'>): Omit<TestSources, 'testId'> | null {
  const sources = testSources?.find(entry => entry.testId === testId);
  return sources ? { defaultSourceId: sources.defaultSourceId, sourceIds: [...sources.sourceIds] } : null;
}
