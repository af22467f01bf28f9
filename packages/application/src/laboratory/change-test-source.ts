import type { CatalogSnapshot, ReportSetup } from '@orvane/contracts';
import { DomainError, hasPermission, sourcesOf } from '@orvane/domain';
import type { CatalogReader, LabContext, LabTestRecord, OrderTest } from '../store/index.ts';
import { distinct } from './batches.ts';
import { LabCommand, type LabDeps, readReportSetup } from './lab-deps.ts';
import { labTestRecordBase, loadTest } from './loaded-test.ts';
import { testSourceId } from './test-sourcing.ts';
import { writeRecord } from './write-record.ts';

/**
 * Moves tests to another source: the machine or outside lab that runs them. If one test is refused, none is moved. Released tests
 * and tests of cancelled invoices can be moved too. This corrects their cost, which depends on the source.
 */
export class ChangeTestSource extends LabCommand<LabDeps & { catalog: CatalogReader }> {
  async execute(
    ctx: LabContext & { permissions: readonly string[] },
    { labTestIds, sourceId }: { labTestIds: readonly string[]; sourceId: string },
  ): Promise<LabTestRecord[]> {
    if (!hasPermission(ctx.permissions, 'lab-test-sources.change')) {
      throw new DomainError('FORBIDDEN', 'You do not have permission to do this.');
    }
    const { uow, clock, ids, reportSetup } = this.deps;
    const { mode, setup } = await readReportSetup(reportSetup);
    const catalog = await this.deps.catalog.current();
    const tests = distinct(labTestIds);
    if (!setup?.sources?.some(({ id, retired }) => id === sourceId && !retired)) throw notAvailable();

    return uow.run(tx => {
      const now = clock.now();
      const moving = tests
        .map(labTestId => {
          const loaded = loadTest(tx, ctx, labTestId);
          if (!acceptedSources(loaded.test, setup, catalog).includes(sourceId)) throw notAvailable();
          return loaded;
        })
        .filter(({ test, records }) => testSourceId(test, records) !== sourceId);
      return moving.map(loaded => {
        const payload = { type: 'LabTestSourceChanged', ...labTestRecordBase(ctx, loaded, now), sourceId } as const;
        return writeRecord(tx, ctx, ids, loaded, payload, now, mode);
      });
    });
  }
}

/**
 * The machines and outside labs that may run the test. If the setup has no entry for this test, only the default source is
 * accepted.
 */
function acceptedSources({ content, sourceId }: OrderTest, setup: ReportSetup, catalog: CatalogSnapshot | null): string[] {
  const listed = sourcesOf(content.testId, setup);
  if (listed) return listed.sourceIds;
  return [catalog?.tests.find(({ id }) => id === content.testId)?.defaultSourceId ?? sourceId];
}

const notAvailable = () => new DomainError('SOURCE_NOT_AVAILABLE', 'This test cannot run there.');
