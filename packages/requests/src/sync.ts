import type { ConflictChoice, ConflictItem, CurrentPatient, ExpectedPatient, SyncStatus } from '@orvane/application';
import { nothing, request } from './request.ts';
import type { UpdateStatus } from './update-status.ts';

export const sync = {
  syncStatus: request('sync:syncStatus', nothing).answers<SyncStatus>(),
  syncNow: request('sync:syncNow', nothing),
  updateStatus: request('sync:updateStatus', nothing).answers<UpdateStatus>(),
  /** Resolves when the download has ended. */
  updateDownload: request('sync:downloadUpdate', nothing),
  updateInstall: request('sync:installUpdate', nothing),
  updateQuit: request('sync:quitForUpdate', nothing),
  listConflicts: request('sync:listConflicts', nothing).answers<ConflictItem[]>(),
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
