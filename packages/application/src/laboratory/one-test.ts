import type { LabTestLog } from '@orvane/contracts';
import type { LabContext, LabTestRecord } from '../store/index.ts';
import { type LabDeps, readReportSetup } from './lab-deps.ts';
import { type LoadedTest, loadTest } from './loaded-test.ts';
import { writeRecord } from './write-record.ts';

/** Adds one record to a test's history, such as a rejected sample. `check` can throw before the record is created. */
export async function onTest(
  { uow, clock, ids, reportSetup }: LabDeps,
  ctx: LabContext,
  labTestId: string,
  build: (loaded: LoadedTest, now: Date) => LabTestLog,
  check?: (loaded: LoadedTest, now: Date) => void,
): Promise<LabTestRecord> {
  const { mode } = await readReportSetup(reportSetup);
  return uow.run(tx => {
    const now = clock.now();
    const loaded = loadTest(tx, ctx, labTestId);
    check?.(loaded, now);
    return writeRecord(tx, ctx, ids, loaded, build(loaded, now), now, mode);
  });
}
