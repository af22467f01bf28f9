// The schemas of an audit event and of its upload to the server.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { instant, requestId, upTo, uuid } from '../shared/index.ts';
import { auditTargetType, UPLOADABLE_AUDIT_ACTIONS } from './actions.ts';
import { isStorable, isStorableJson, jsonByteLength } from './storable.ts';

const MAX_VALUE_BYTES = 65_536;

const storableText = (max: number) => z.string().refine(upTo(max)).refine(isStorable);

const values = z.record(z.string(), z.unknown()).refine(isStorableJson).nullish();

/**
 * An audit event recorded by a computer. It doesn't name its lab or computer: the server knows them from the computer's token.
 */
export const localAuditLogEventSchema = z
  .object({
    id: requestId,
    /** Null if no user is known, for example after a failed login with an unknown user name. */
    actorId: requestId.nullable(),
    action: z.enum(UPLOADABLE_AUDIT_ACTIONS),
    occurredAt: instant,
    targetId: storableText(200).optional(),
    before: values,
    after: values,
    reason: storableText(REASON_MAX).nullish(),
  })
  .refine(
    ({ action, targetId, before, after }) =>
      auditTargetType(action) === 'patient'
        ? requestId.safeParse(targetId).success
        : targetId === undefined && (before ?? after ?? null) === null,
    'Only what happens to a patient names a target and values',
  )
  .refine(({ action, reason }) => action !== 'staff-login.failed' || (reason ?? null) === null, 'A failed login carries no text');
export type LocalAuditLogEvent = z.infer<typeof localAuditLogEventSchema>;

export const auditRefusalCodeSchema = z.enum(['UNKNOWN_ACTION', 'INVALID_EVENT', 'TOO_LARGE']);
export type AuditRefusalCode = z.infer<typeof auditRefusalCodeSchema>;

/** The events are checked one by one later, so that an invalid event doesn't block the others. */
export const auditUploadRequestSchema = z.object({ events: z.array(z.unknown()).max(200) });

export const auditUploadResponseSchema = z.object({
  results: z.array(
    z.object({
      /** The event's id. Null if the id couldn't be read. */
      id: uuid.nullable(),
      status: z.enum(['accepted', 'refused']),
      code: auditRefusalCodeSchema.optional(),
    }),
  ),
});
export type AuditUploadResponse = z.infer<typeof auditUploadResponseSchema>;

export type ParsedLocalAuditLogEvent =
  { ok: true; event: LocalAuditLogEvent } | { ok: false; id: string | null; code: AuditRefusalCode };

const uploadable: ReadonlySet<unknown> = new Set(UPLOADABLE_AUDIT_ACTIONS);

/** Checks a stored event before its upload. The caller deletes an invalid event, since the server would always refuse it. */
export function parseLocalAuditLogEvent(input: unknown): ParsedLocalAuditLogEvent {
  const fields: Record<string, unknown> = typeof input === 'object' && input !== null ? { ...input } : {};
  const id = requestId.safeParse(fields.id).data ?? null;
  const refuse = (code: AuditRefusalCode): ParsedLocalAuditLogEvent => ({ ok: false, id, code });

  if (id !== null && !uploadable.has(fields.action)) return refuse('UNKNOWN_ACTION');
  for (const value of [fields.before, fields.after]) {
    const bytes = measure(value ?? null);
    if (bytes === null) return refuse('INVALID_EVENT');
    if (bytes > MAX_VALUE_BYTES) return refuse('TOO_LARGE');
  }
  const event = localAuditLogEventSchema.safeParse(input);
  return event.success ? { ok: true, event: event.data } : refuse('INVALID_EVENT');
}

/** Returns null for values that can't be converted to JSON, such as circular, very deep or bigint values. */
function measure(value: unknown): number | null {
  try {
    return jsonByteLength(value);
  } catch {
    return null;
  }
}
