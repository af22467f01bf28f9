// Flags: the server's notices that it kept a fact which broke one of the lab's rules, for a person to settle with a note.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { instant, upTo, uuid } from '../shared/index.ts';

/** Figures and codes only, which keeps patient data and typed text out of a flag. */
export const flagDetailSchema = z.record(z.string(), z.union([z.int(), z.string().refine(upTo(64))]));
export type FlagDetail = z.infer<typeof flagDetailSchema>;

/** What a flag says of the record concerned; the area is open text, so that a newer server's area reads. */
const notice = {
  code: z.string().min(1),
  area: z.string().min(1),
  aggregateType: z.string().min(1),
  aggregateId: uuid,
  detail: flagDetailSchema,
};

export const flagRaisedSchema = z.object({
  flagId: uuid,
  ...notice,
  /** The pushed unit that raised the flag, when one did. */
  unitId: uuid.nullable(),
  /** In UTC: an offset is refused here. */
  raisedAt: z.iso.datetime(),
});
export type FlagRaised = z.infer<typeof flagRaisedSchema>;

export const flagSettledSchema = z.object({ flagId: uuid, note: z.string().trim().min(1).refine(upTo(REASON_MAX)) });
export type FlagSettled = z.infer<typeof flagSettledSchema>;

/** A flag as the server lists it to a person online; the last three are null while it is open. */
export const serverFlagSchema = z.object({
  id: uuid,
  ...notice,
  raisedAt: instant,
  settledBy: uuid.nullable(),
  settledAt: instant.nullable(),
  note: z.string().nullable(),
});
export type ServerFlag = z.infer<typeof serverFlagSchema>;
