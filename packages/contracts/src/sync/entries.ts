// Change entries as they travel: pushed by the computer that made them, and served back from the lab's log.
import { z } from 'zod';
import { count, instant, uuid } from '../shared/index.ts';

export { instant as timestamp } from '../shared/index.ts';

/** The kinds of record that a computer may push changes of. */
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
 * A place in the lab's log: a whole number as decimal text. It can pass 2^53, so compare positions as BigInt. One of sixty
 * million digits would keep everybody waiting for a quarter of a minute.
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
  /** The record version the change was made on; 0 for a new record and for every record written once. */
  baseVersion: count,
  payload: z.unknown(),
  occurredAt: instant,
});
export type ChangeEntry = z.infer<typeof changeEntrySchema>;

/** An entry of the lab's log. Its texts are open, since the event registry judges what this version knows. */
export const syncedEntrySchema = changeEntrySchema.extend({
  aggregateType: z.string().min(1),
  /** Null for an entry that the server made. */
  labComputerId: uuid.nullable(),
  /** Null for a notice of the server that names no person. */
  actorId: uuid.nullable(),
  origin: z.string().min(1),
  /** Whether an app that does not know the type may step past the entry. */
  skippable: z.boolean(),
  serverSeq: logPosition,
  receivedAt: instant,
});
export type SyncedEntry = z.infer<typeof syncedEntrySchema>;
