// A push: the entries of whole local transactions, and the server's word on each of them.
import { z } from 'zod';
import { unitRevisionsSchema } from '../events/index.ts';
import { uuid } from '../shared/index.ts';
import { changeEntrySchema } from './entries.ts';

/** The most entries one push may carry, over all its units. */
export const MAX_PUSH_ENTRIES = 1000;
export const MAX_UNIT_ENTRIES = 1000;

/** The entries that one local transaction appended, in that order; pushed whole or not at all. */
export const changeUnitSchema = z.object({
  id: uuid,
  revisions: unitRevisionsSchema,
  entries: z.array(changeEntrySchema).min(1).max(MAX_UNIT_ENTRIES),
});
export type ChangeUnit = z.infer<typeof changeUnitSchema>;

export const pushRequestSchema = z
  .object({ protocolVersion: z.int(), units: z.array(changeUnitSchema) })
  .refine(push => push.units.reduce((sum, unit) => sum + unit.entries.length, 0) <= MAX_PUSH_ENTRIES, {
    path: ['units'],
    message: 'Too many entries in one push',
  });

/** A reason is kept, and read again each time that the window asks how the sync stands: a long one is cut. */
const reason = z.string().transform(text => text.slice(0, 1000));
const answered = { id: uuid, reason: reason.optional() };

export const pushResultSchema = z.discriminatedUnion('status', [
  z.object({ status: z.literal('applied'), ...answered }),
  z.object({ status: z.literal('duplicate'), ...answered }),
  z.object({ status: z.literal('refused'), ...answered }),
  z.object({ status: z.literal('later'), id: uuid }),
  z.object({
    status: z.literal('conflict'),
    id: uuid,
    currentVersion: z.int(),
    currentState: z.unknown(),
  }),
]);
export type PushResult = z.infer<typeof pushResultSchema>;

export const pushResponseSchema = z.object({ results: z.array(pushResultSchema) });
export type PushResponse = z.infer<typeof pushResponseSchema>;
