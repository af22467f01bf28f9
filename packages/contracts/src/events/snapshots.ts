// The versions (revisions) of the lab's setup, such as its price list. The server announces each new revision. When a computer
// sends a record such as an invoice, it adds the revisions that it had when the record was saved.
import { z } from 'zod';

/**
 * Announces that a part of the lab's setup has a new version. `snapshot` names the part. Unknown names are accepted, because a
 * newer server may have more parts.
 */
export const snapshotRevisedSchema = z.object({ snapshot: z.string().min(1), revision: z.string() });
export type SnapshotRevised = z.infer<typeof snapshotRevisedSchema>;

/** The version of each part of the lab's setup that a computer had when it saved a change. Null if the part was missing. */
export const unitRevisionsSchema = z.object({
  catalog: z.string().nullable(),
  invoicing: z.string().nullable(),
  reportSetup: z.string().nullable(),
  directory: z.string().nullable(),
});
export type UnitRevisions = z.infer<typeof unitRevisionsSchema>;
