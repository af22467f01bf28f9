// The request in which a computer sends its changes, and the server's result for each change.
import { z } from 'zod';
import { unitRevisionsSchema } from '../events/index.ts';
import { uuid } from '../shared/index.ts';
import { changeEntrySchema } from './entries.ts';

/**
 * The highest number of entries in a whole request. `MAX_UNIT_ENTRIES` is the limit for each unit (transaction) in the request.
 */
export const MAX_PUSH_ENTRIES = 1000;
export const MAX_UNIT_ENTRIES = 1000;

/** The entries of one transaction, in order. The server accepts all of them or none. */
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

/**
 * A text from the server, such as why it refused a change. The text is shortened because it is stored, and read again each time
 * the window requests the sync status.
 */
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
