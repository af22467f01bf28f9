import type { ConflictChoice, ConflictItem, CurrentPatient, ExpectedPatient, SyncStatus } from '@orvane/application';
import { request, withoutPayload } from './request.ts';
import type { UpdateStatus } from './update-status.ts';

export const sync = {
  syncStatus: request('sync:syncStatus', withoutPayload).answers<SyncStatus>(),
  syncNow: request('sync:syncNow', withoutPayload),
  updateStatus: request('sync:updateStatus', withoutPayload).answers<UpdateStatus>(),
  /** Downloads an update. Resolves when the download has ended, even if it failed. */
  updateDownload: request('sync:downloadUpdate', withoutPayload),
  updateInstall: request('sync:installUpdate', withoutPayload),
  updateQuit: request('sync:quitForUpdate', withoutPayload),
  listConflicts: request('sync:listConflicts', withoutPayload).answers<ConflictItem[]>(),
  conflictCurrent: request('sync:conflictCurrent', (id: string) => ({ id })).answers<CurrentPatient | null>(),
  resolveConflict: request(
    'sync:resolveConflict',
    (id: string, choice: ConflictChoice, expected: ExpectedPatient | null, reason?: string) => ({
      id,
      choice,
      expected,
      ...(reason !== undefined && { reason }),
    }),
  ),
};
