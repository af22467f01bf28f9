// What a computer reads from the server's log of changes: pages of new entries, all data for a new computer, and single records.
import { z } from 'zod';
import { logPosition, syncedEntrySchema } from './entries.ts';

const entries = z.array(syncedEntrySchema);

export const pullResponseSchema = z.object({ entries, nextAfter: logPosition, hasMore: z.boolean() });
export type PullResponse = z.infer<typeof pullResponseSchema>;

/** All data that a new computer needs. It includes every change up to `position` in the server's log of changes. */
export const startResponseSchema = z.object({ position: logPosition, entries });

/**
 * All changes of a group of records, such as an invoice with its payments and lab tests. Computers request the group by the id of
 * any record in it, if records are missing or outdated.
 */
export const recordsResponseSchema = z.object({ entries });
export type RecordsResponse = z.infer<typeof recordsResponseSchema>;
