// What a computer reads from the lab's log: pages, the start of a new computer, and records fetched back.
import { z } from 'zod';
import { logPosition, syncedEntrySchema } from './entries.ts';

const entries = z.array(syncedEntrySchema);

export const pullResponseSchema = z.object({ entries, nextAfter: logPosition, hasMore: z.boolean() });
export type PullResponse = z.infer<typeof pullResponseSchema>;

/** All the working data that a new computer should hold, and the log position which that data reaches. */
export const startResponseSchema = z.object({ position: logPosition, entries });

/** Every log entry of a record's whole group, for a record that was removed here and has received something new. */
export const recordsResponseSchema = z.object({ entries });
export type RecordsResponse = z.infer<typeof recordsResponseSchema>;
