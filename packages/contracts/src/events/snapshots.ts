// Revisions of the lab's setup. The server announces new ones, and each unit of changes names those with which it was made.
import { z } from 'zod';

/** Announces a new revision. Any name is accepted, since a newer server may have snapshots that this version doesn't know. */
export const snapshotRevisedSchema = z.object({ snapshot: z.string().min(1), revision: z.string() });
export type SnapshotRevised = z.infer<typeof snapshotRevisedSchema>;

/** The setup's revisions on the computer when a unit was saved. Null means that the computer didn't have this snapshot. */
export const unitRevisionsSchema = z.object({
  catalog: z.string().nullable(),
  invoicing: z.string().nullable(),
  reportSetup: z.string().nullable(),
  directory: z.string().nullable(),
});
export type UnitRevisions = z.infer<typeof unitRevisionsSchema>;
