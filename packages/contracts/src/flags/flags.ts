// A flag is a warning about a record that broke a rule but was accepted by the server anyway. A user marks the flag as settled
// and notes what was done about it.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { instant, upTo, uuid } from '../shared/index.ts';

/**
 * The details of a flag, which is a warning that a record breaks a rule. They are only numbers and codes, so that they contain no
 * patient data.
 */
export const flagDetailSchema = z.record(z.string(), z.union([z.int(), z.string().refine(upTo(64))]));
export type FlagDetail = z.infer<typeof flagDetailSchema>;

/**
 * A flag is the server's notice that a record broke a rule. `area` accepts any text, because newer servers may have areas that
 * this version doesn't know.
 */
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
  /** The id of the unit (changes saved together) that caused the flag. Null if the flag has another cause. */
  unitId: uuid.nullable(),
  /** The time at which the flag was raised. It must be in UTC: other offsets are refused. */
  raisedAt: z.iso.datetime(),
});
export type FlagRaised = z.infer<typeof flagRaisedSchema>;

export const flagSettledSchema = z.object({ flagId: uuid, note: z.string().trim().min(1).refine(upTo(REASON_MAX)) });
export type FlagSettled = z.infer<typeof flagSettledSchema>;

/**
 * A flag (a warning about a record) as the server lists it. `settledBy`, `settledAt` and `note` are null until a user has dealt
 * with the flag.
 */
export const serverFlagSchema = z.object({
  id: uuid,
  ...notice,
  raisedAt: instant,
  settledBy: uuid.nullable(),
  settledAt: instant.nullable(),
  note: z.string().nullable(),
});
export type ServerFlag = z.infer<typeof serverFlagSchema>;
