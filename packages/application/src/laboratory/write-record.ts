import type { ApprovalMode, LabTestLog } from '@orvane/contracts';
import { checkLabEvent } from '@orvane/domain';
import {
  buildOutboxEntry,
  type Ids,
  type LabTestRecord,
  storeAndQueueChange,
  type UnitOfWorkTx,
  type UseCaseContext,
} from '../store/index.ts';
import { checkWhole, getNewRecordTime, getReleaseTime, type LoadedTest } from './loaded-test.ts';
import { labEventOf } from './record-views.ts';
import { isReleaseOrRevision } from './standing-records.ts';

export { buildOutboxEntry as labEntry };

export const reasonText = (text: string): string => text.trim();

/** Adds a record to a test's log and to the outbox. Throws if the recorded step isn't allowed in the test's current stage. */
export function writeRecord(
  { lab, changes }: Pick<UnitOfWorkTx, 'lab' | 'changes'>,
  ctx: UseCaseContext,
  ids: Ids,
  loaded: Pick<LoadedTest, 'records' | 'split' | 'state'>,
  payload: LabTestLog,
  now: Date,
  mode: ApprovalMode,
): LabTestRecord {
  if ('after' in payload) checkWhole(loaded);
  const at = isReleaseOrRevision(payload) ? getReleaseTime(loaded, now) : getNewRecordTime(loaded, now);
  const made = { id: ids.next(), staffId: ctx.actorId, occurredAt: at.toISOString() };
  // The recorded time can be later than now, but the check must refuse a sample whose collection time is later than now.
  checkLabEvent(loaded.state, labEventOf({ ...payload, ...made, occurredAt: now.toISOString() }), mode);
  return storeAndQueueChange(changes, { ctx, ids, now: at }, { type: payload.type, id: made.id, payload }, read => {
    const record: LabTestRecord = { ...read, ...made };
    lab.addRecord(record);
    return record;
  });
}
