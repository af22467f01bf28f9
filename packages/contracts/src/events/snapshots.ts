// Which revisions of the lab's snapshots are in force: told by the server, and kept with everything a computer pushes.
import { z } from 'zod';

/** Any snapshot name reads, so that a later server can name one that this version has never heard of. */
export const snapshotRevisedSchema = z.object({ snapshot: z.string().min(1), revision: z.string() });
export type SnapshotRevised = z.infer<typeof snapshotRevisedSchema>;

/** The revisions held when a unit was written; null where this computer held no such snapshot. */
export const unitRevisionsSchema = z.object({
  catalog: z.string().nullable(),
  invoicing: z.string().nullable(),
  reportSetup: z.string().nullable(),
  directory: z.string().nullable(),
});
export type UnitRevisions = z.infer<typeof unitRevisionsSchema>;
