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

/** Who makes a change, when, and where its ids come from. */
export interface Making {
  ctx: UseCaseContext;
  ids: Ids;
  now: Date;
}

/** What computers write themselves; the rest comes from the lab's server. */
export type RecordedType = Exclude<
  PayloadType,
  'PatientInvoiceDiscountDecided' | 'SnapshotRevised' | 'FlagRaised' | 'LabTestChainChosen'
>;

const strictRecords: { [Type in RecordedType]: z.ZodType<EventPayload<Type>> } = EVENT_PAYLOADS;

/** One record to keep, under its own id. */
export interface RecordedChange<Type extends RecordedType> {
  type: Type;
  id: string;
  payload: EventPayload<Type>;
}

/** The change entry of one record. Only patients have versions to build on; every other record is written once. */
export function changeEntry(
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

/** Reads a payload as the lab's server will, which refuses for good what does not read. */
export function syncPayload<Payload>(schema: z.ZodType<Payload>, payload: Payload): Payload {
  const read = schema.safeParse(payload);
  if (read.success) return read.data;
  throw new DomainError('INVALID_INPUT', 'Something entered is too long or holds characters that cannot be saved.');
}

/**
 * Stores a record and appends its change entry, both from the payload as its strict record reads it. Every add-only
 * record goes through here: one that the server cannot take would stay, and hold back all that follows it.
 */
export function recordChange<Type extends RecordedType, Stored>(
  changes: Outbox,
  { ctx, ids, now }: Making,
  { type, id, payload }: RecordedChange<Type>,
  store: (payload: EventPayload<Type>) => Stored,
): Stored {
  const read = syncPayload(strictRecords[type], payload);
  const stored = store(read);
  changes.append(changeEntry(ctx, ids.next(), EVENT_TYPES[type].aggregateType, id, type, read, now));
  return stored;
}
