// Each entry describes one change of a record. Computers send entries to the server, and receive the entries of other computers.
import { z } from 'zod';
import { count, instant, uuid } from '../shared/index.ts';

export { instant as timestamp } from '../shared/index.ts';

/** The kinds of record whose changes a computer may send. */
export const PUSHED_AGGREGATE_TYPES = [
  'patient',
  'patient-invoice',
  'patient-payment',
  'patient-refund',
  'patient-invoice-cancellation',
  'patient-invoice-discount-decision',
  'patient-order',
  'lab-test-log',
  'patient-invoice-handover',
  'voucher-entry',
  'voucher-entry-void',
  'cash-drawer-count',
  'cash-drawer-removal',
  'vendor-entry',
  'vendor-entry-void',
  'flag',
] as const;

/**
 * A position in the lab's log, as a whole number in decimal text. It may exceed 2^53, so compare positions as BigInt. The length
 * is limited because converting a number of millions of digits would block the program.
 */
export const logPosition = z.string().regex(/^\d{1,1000}$/);

export const changeEntrySchema = z.object({
  id: uuid,
  labId: uuid,
  labComputerId: uuid,
  actorId: uuid,
  aggregateType: z.enum(PUSHED_AGGREGATE_TYPES),
  aggregateId: uuid,
  type: z.string().min(1),
  schemaVersion: z.int(),
  /** The version of the record on which the change is based. 0 for new records and for records that are never changed. */
  baseVersion: count,
  payload: z.unknown(),
  occurredAt: instant,
});
export type ChangeEntry = z.infer<typeof changeEntrySchema>;

/**
 * An entry of the server's log of changes. Unknown types are accepted here and checked later, because the server may be newer.
 */
export const syncedEntrySchema = changeEntrySchema.extend({
  aggregateType: z.string().min(1),
  /** The computer that made the entry. Null if the server made it. */
  labComputerId: uuid.nullable(),
  /** The user who made the entry. Null for some entries that the server made itself. */
  actorId: uuid.nullable(),
  origin: z.string().min(1),
  /** True if versions of the application that don't know the type may ignore the entry. */
  skippable: z.boolean(),
  serverSeq: logPosition,
  receivedAt: instant,
});
export type SyncedEntry = z.infer<typeof syncedEntrySchema>;
