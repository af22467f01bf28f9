// Reading the lab's audit log: the filters of a query, and a page of entries.
import { z } from 'zod';
import { instant, requestId, upTo, uuid } from '../shared/index.ts';
import { isStorable } from './storable.ts';

const filter = (max: number) => z.string().min(1).refine(upTo(max)).refine(isStorable).optional();

/** A number in the window's request, decimal text in the server's query. */
const entriesPerPage = z.union([z.number(), z.string().regex(/^\d+$/).transform(Number)]).pipe(z.int().min(1).max(100));

export const auditQuerySchema = z.object({
  /** Both bound the time at which the server received an entry, which no computer can choose. */
  from: instant.optional(),
  to: instant.optional(),
  actorId: requestId.optional(),
  action: filter(100),
  targetType: filter(50),
  targetId: filter(200),
  /** The record whose history is asked for. */
  about: requestId.optional(),
  /** Where the previous page ended. */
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
  /** The reader may not see this entry's values. */
  valuesWithheld: z.boolean(),
  reason: z.string().nullable(),
  occurredAt: instant,
  receivedAt: instant,
});
export type AuditEntry = z.infer<typeof auditEntrySchema>;

/** Newest first; `nextCursor` is null at the end. */
export const auditPageSchema = z.object({ entries: z.array(auditEntrySchema), nextCursor: z.string().nullable() });
export type AuditPage = z.infer<typeof auditPageSchema>;
