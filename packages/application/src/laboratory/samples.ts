// Commands for samples: record a sample collection, undo it, or reject a sample.
import { DomainError, earliestCollection } from '@orvane/domain';
import type { LabContext, LabTestRecord } from '../store/index.ts';
import { distinct } from './batches.ts';
import { LabCommand, readReportSetup } from './lab-deps.ts';
import { isWork } from './lists/index.ts';
import { type LoadedTest, loadTest, recordBase } from './loaded-test.ts';
import { onTest } from './one-test.ts';
import { standingRecords } from './standing-records.ts';
import { reasonText, writeRecord } from './write-record.ts';

export interface SampleCollectionInput {
  labTestIds: readonly string[];
  /** The staff id of the person who took the sample. */
  collectedBy: string;
  /** When the sample was taken. A user may record this later, for example after a home visit. */
  collectedAt: string;
}

/** Records that one person took the samples of several tests at one time. If one test is refused, none is recorded. */
export class CollectSamples extends LabCommand {
  async execute(ctx: LabContext, { labTestIds, collectedBy, collectedAt }: SampleCollectionInput): Promise<LabTestRecord[]> {
    const { uow, clock, ids, reportSetup } = this.deps;
    const { mode } = await readReportSetup(reportSetup);
    const tests = distinct(labTestIds);
    return uow.run(tx => {
      const now = clock.now();
      return tests.map(labTestId => {
        const loaded = loadTest(tx, ctx, labTestId);
        checkCollectable(loaded, collectedAt, now);
        const base = recordBase(ctx, loaded, now);
        const payload = { type: 'LabTestSampleCollected', ...base, collectedBy, collectedAt } as const;
        return writeRecord(tx, ctx, ids, loaded, payload, now, mode);
      });
    });
  }
}

function checkCollectable({ test, patientInvoice, state }: LoadedTest, collectedAt: string, now: Date): void {
  if (Date.parse(collectedAt) < earliestCollection(patientInvoice.placedAt, now)) {
    throw new DomainError('COLLECTED_BEFORE_PATIENT_INVOICE', 'The collection time is before the invoice.');
  }
  if (isWork(state.stage)) throw new DomainError('ALREADY_COLLECTED', `${test.content.shortCode} is already collected.`);
}

export class RejectSample extends LabCommand {
  execute(ctx: LabContext, { labTestId, reason }: { labTestId: string; reason: string }): Promise<LabTestRecord> {
    return onTest(this.deps, ctx, labTestId, (loaded, now) => ({
      type: 'LabTestSampleRejected',
      ...recordBase(ctx, loaded, now),
      reason: reasonText(reason),
    }));
  }
}

/** Undoes a sample collection that was recorded by mistake. Only the user who recorded it may undo it. */
export class UndoCollection extends LabCommand {
  execute(ctx: LabContext, { labTestId }: { labTestId: string }): Promise<LabTestRecord> {
    return onTest(
      this.deps,
      ctx,
      labTestId,
      (loaded, now) => ({ type: 'LabTestSampleCollectionUndone', ...recordBase(ctx, loaded, now) }),
      loaded => {
        const collection = lastCollection(loaded);
        if (!collection || collection.staffId === ctx.actorId) return;
        throw new DomainError('NOT_YOURS', 'Only the person who recorded the collection can undo it; reject the sample instead.');
      },
    );
  }
}

/**
 * Returns the record of the test's latest sample collection. If two computers changed the test independently and a user chose
 * whose changes to keep, the discarded records are ignored.
 */
function lastCollection({ records, choices, split }: LoadedTest): LabTestRecord | undefined {
  const counting = split ? records : standingRecords(records, choices).records;
  return counting.findLast(({ type }) => type === 'LabTestSampleCollected');
}
