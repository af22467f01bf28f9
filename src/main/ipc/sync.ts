import type { sync, UpdateStatus } from '@orvane/requests';
import { noPayload } from './payloads/shared.ts';
import { conflictCurrentSchema, resolveConflictSchema } from './payloads/sync.ts';
import { flagged, labComputer, noSession, type Rows } from './row.ts';

/** The update status if the application doesn't look for updates. */
export const NO_UPDATE: UpdateStatus = {
  state: 'none',
  appName: '',
  platform: null,
  version: null,
  progress: 0,
  failure: null,
  required: false,
};

export const syncRows: Rows<typeof sync> = {
  syncStatus: labComputer(noPayload, (_, core) => core.syncStatus()),
  syncNow: labComputer(noPayload, (_, core) => core.sync.runOnce()),

  // Requests for updates need no login. If the server refuses an outdated version, nobody can log in before the update.
  updateStatus: noSession(({ updates }) => updates?.status() ?? NO_UPDATE),
  updateDownload: noSession(({ updates }) => updates?.download()),
  updateInstall: noSession(({ updates }) => updates?.install()),
  updateQuit: noSession(({ updates }) => updates?.quit()),

  listConflicts: flagged(noPayload, (_, core, ctx) => core.conflicts.list(ctx, ctx.permissions)),
  conflictCurrent: flagged(conflictCurrentSchema, ({ id }, core, ctx) => core.conflicts.current(ctx, ctx.permissions, id)),
  resolveConflict: flagged(resolveConflictSchema, ({ id, choice, expected, reason }, core, ctx) =>
    core.conflicts.execute(ctx, id, choice, { permissions: ctx.permissions, expected, ...(reason !== undefined && { reason }) }),
  ),
};
