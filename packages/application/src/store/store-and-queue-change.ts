import {
  type ChangeEntry,
  EVENT_PAYLOADS,
  EVENT_TYPES,
  type EventPayload,
  type EventType,
  eventTypeSchemaVersion,
  type PayloadType,
} from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { z } from 'zod';
import type { Ids } from './clock.ts';
import type { Outbox } from './unit-of-work.ts';
import type { UseCaseContext } from './use-case-context.ts';

/** What is needed to record a change: the user, a generator for ids, and the current time. */
export interface Making {
  ctx: UseCaseContext;
  ids: Ids;
  now: Date;
}

/** The types of change that computers record. All other types come from the lab's server. */
export type RecordedType = Exclude<
  PayloadType,
  'PatientInvoiceDiscountDecided' | 'SnapshotRevised' | 'FlagRaised' | 'LabTestChainChosen'
>;

const strictRecords: { [Type in RecordedType]: z.ZodType<EventPayload<Type>> } = EVENT_PAYLOADS;

export interface RecordedChange<Type extends RecordedType> {
  type: Type;
  id: string;
  payload: EventPayload<Type>;
}

/**
 * Builds the outbox entry for a new or edited record. If the record is a patient, `baseVersion` is the patient's version before
 * the change. Other records have no versions, because they are never edited.
 */
export function buildOutboxEntry(
  { labId, labComputerId, actorId }: UseCaseContext,
  id: string,
  aggregateType: ChangeEntry['aggregateType'],
  aggregateId: string,
  type: EventType,
  payload: unknown,
  occurredAt: Date,
  baseVersion = 0,
): ChangeEntry {
  return {
    id,
    labId,
    labComputerId,
    actorId,
    aggregateType,
    aggregateId,
    type,
    schemaVersion: eventTypeSchemaVersion(type),
    baseVersion,
    payload,
    occurredAt: occurredAt.toISOString(),
  };
}

/** Validates a payload with the schema that the lab's server uses, because the server would never accept an invalid payload. */
export function syncPayload<Payload>(schema: z.ZodType<Payload>, payload: Payload): Payload {
  const read = schema.safeParse(payload);
  if (read.success) return read.data;
  throw new DomainError('INVALID_INPUT', 'Something entered is too long or holds characters that cannot be saved.');
}

/**
 * Stores a new record that is never edited, such as a payment, and adds it to the changes to send. The record is validated first,
 * because an invalid one would block later changes.
 */
export function storeAndQueueChange<Type extends RecordedType, Stored>(
  changes: Outbox,
  { ctx, ids, now }: Making,
  { type, id, payload }: RecordedChange<Type>,
  store: (payload: EventPayload<Type>) => Stored,
): Stored {
  const read = syncPayload(strictRecords[type], payload);
  const stored = store(read);
  changes.append(buildOutboxEntry(ctx, ids.next(), EVENT_TYPES[type].aggregateType, id, type, read, now));
  return stored;
}
