// What a computer reads from the lab's log: pages of new entries, all data for a new computer, and single records.
import { z } from 'zod';
import { logPosition, syncedEntrySchema } from './entries.ts';

const entries = z.array(syncedEntrySchema);

export const pullResponseSchema = z.object({ entries, nextAfter: logPosition, hasMore: z.boolean() });
export type PullResponse = z.infer<typeof pullResponseSchema>;

/** All data that a new computer needs, and the position in the log up to which the data is complete. */
export const startResponseSchema = z.object({ position: logPosition, entries });

/**
 * All log entries of a record and of everything that belongs to it. Requested if the record was removed from the computer and has
 * changed since.
 */
export const recordsResponseSchema = z.object({ entries });
export type RecordsResponse = z.infer<typeof recordsResponseSchema>;
