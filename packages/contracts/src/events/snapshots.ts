// Revisions of the lab's setup, such as its price list. The server announces each new revision. Computers send their changes
// together with the revisions that they had at that time.
import { z } from 'zod';

/** Announces a new revision. Any name is accepted, since a newer server may have snapshots that this version doesn't know. */
export const snapshotRevisedSchema = z.object({ snapshot: z.string().min(1), revision: z.string() });
export type SnapshotRevised = z.infer<typeof snapshotRevisedSchema>;

/**
 * The revisions of the lab's setup that a computer had when it saved a change. They are sent with the change. Null means that the
 * computer didn't have this part of the setup.
 */
export const unitRevisionsSchema = z.object({
  catalog: z.string().nullable(),
  invoicing: z.string().nullable(),
  reportSetup: z.string().nullable(),
  directory: z.string().nullable(),
});
export type UnitRevisions = z.infer<typeof unitRevisionsSchema>;
