// The schemas for reading the lab's audit log: the query and a page of entries.
import { z } from 'zod';
import { instant, requestId, upTo, uuid } from '../shared/index.ts';
import { isStorable } from './storable.ts';

const filter = (max: number) => z.string().min(1).refine(upTo(max)).refine(isStorable).optional();

/** The number of entries on a page. The window sends it as a number, but in the server's URL it is text. */
const entriesPerPage = z.union([z.number(), z.string().regex(/^\d+$/).transform(Number)]).pipe(z.int().min(1).max(100));

export const auditQuerySchema = z.object({
  /** `from` and `to` filter by the time at which the server received an entry. No computer can manipulate that time. */
  from: instant.optional(),
  to: instant.optional(),
  actorId: requestId.optional(),
  action: filter(100),
  targetType: filter(50),
  targetId: filter(200),
  /** The id of the record whose history is requested. */
  about: requestId.optional(),
  /** The `nextCursor` of the previous page. */
  cursor: z
    .string()
    .refine(upTo(100))
    .regex(/^[A-Za-z0-9_-]+$/)
    .optional(),
  limit: entriesPerPage.default(50),
});
export type AuditQuery = z.infer<typeof auditQuerySchema>;

const auditEntrySchema = z.object({
  id: uuid,
  action: z.string(),
  actorId: uuid.nullable(),
  actorName: z.string().nullable(),
  labComputerId: uuid.nullable(),
  labComputerName: z.string().nullable(),
  targetType: z.string(),
  targetId: z.string(),
  before: z.unknown(),
  after: z.unknown(),
  /** True if the user may not see the values of this entry. */
  valuesWithheld: z.boolean(),
  reason: z.string().nullable(),
  occurredAt: instant,
  receivedAt: instant,
});
export type AuditEntry = z.infer<typeof auditEntrySchema>;

/** A page of entries, newest first. `nextCursor` is null on the last page. */
export const auditPageSchema = z.object({ entries: z.array(auditEntrySchema), nextCursor: z.string().nullable() });
export type AuditPage = z.infer<typeof auditPageSchema>;
