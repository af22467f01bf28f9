import type { ReportSetup } from '@orvane/contracts';
import { currentSource, sourcesOf } from '@orvane/domain';
import type { LabTestRecord, OrderTest, TestSourcing } from '../store/index.ts';

/** Returns the id of the machine or outside lab that runs the test now. `records` may include records of other tests. */
export function testSourceId({ id, sourceId }: Pick<OrderTest, 'id' | 'sourceId'>, records: readonly LabTestRecord[]): string {
  return currentSource(
    sourceId,
    records.filter(({ labTestId }) => labTestId === id),
  );
}

/**
 * The source (machine or outside lab) to which a test is assigned, and the sources to which it may be moved. Retired sources
 * can't be chosen any more.
 */
export function testSourcing(test: OrderTest, records: readonly LabTestRecord[], setup: ReportSetup | null): TestSourcing {
  const currentId = testSourceId(test, records);
  const known = new Map(setup?.sources?.map(source => [source.id, source]));
  const current = known.get(currentId);
  const offered = (setup && sourcesOf(test.content.testId, setup)?.sourceIds) ?? [currentId];
  return {
    source: current ? { id: current.id, name: current.name, kind: current.kind } : null,
    sources: offered.flatMap(id => {
      const source = known.get(id);
      return source && !source.retired ? [source] : [];
    }),
  };
}
