// The lab's settings: the request to save them and the server's response.
import { z } from 'zod';
import { heldImageSchema, labDetailsSchema, letterheadOptionsSchema } from '../shared/index.ts';
import { timeZoneSchema } from './time-zones.ts';

/** The limits for a setting: the number of days for which users can log in offline after their last online login. */
export const OFFLINE_DAYS_RANGE = { min: 1, max: 30 } as const;
/** The limits for a setting: the number of idle minutes after which a session is locked. */
export const LOCK_MINUTES_RANGE = { min: 1, max: 60 } as const;
/**
 * A test is at risk of being late after a certain percentage of its planned time. The lab can set this percentage within these
 * limits.
 */
export const SLO_AT_RISK_PERCENT_RANGE = { min: 50, max: 100 } as const;
/** The limits for a setting: the number of months for which a computer keeps closed work, such as finished and paid invoices. */
export const KEEP_MONTHS_RANGE = { min: 1, max: 120 } as const;

const within = (range: { min: number; max: number }) => z.int().min(range.min).max(range.max);

const offlineDays = within(OFFLINE_DAYS_RANGE);
const lockMinutes = within(LOCK_MINUTES_RANGE);
const sloAtRiskPercent = within(SLO_AT_RISK_PERCENT_RANGE);
/** For how many months a computer keeps closed work, such as finished and paid invoices. Null means that it is never removed. */
const keepMonths = within(KEEP_MONTHS_RANGE).nullable();

/** The progress of the checklist for setting up a lab, and whether the user has dismissed it. */
export const labReadinessSchema = z.object({
  done: z.array(z.string().regex(/^[a-z-]{1,40}$/)).max(30),
  dismissed: z.boolean(),
});
export type LabReadiness = z.infer<typeof labReadinessSchema>;

export const settingsRequestSchema = z.strictObject({
  offlineDays,
  lockMinutes,
  labDetails: labDetailsSchema.optional(),
  letterheadOptions: letterheadOptionsSchema.optional(),
  timeZone: timeZoneSchema.optional(),
  sloAtRiskPercent: sloAtRiskPercent.optional(),
  keepMonths: keepMonths.optional(),
  readiness: labReadinessSchema.strict().optional(),
});
export type SettingsRequest = z.infer<typeof settingsRequestSchema>;

/** The lab's settings. Its details, letterhead options and logo are null until they are saved for the first time. */
export const settingsResponseSchema = z.object({
  offlineDays,
  lockMinutes,
  labDetails: labDetailsSchema.nullable(),
  letterheadOptions: letterheadOptionsSchema.nullable(),
  logo: heldImageSchema,
  timeZone: timeZoneSchema,
  sloAtRiskPercent,
  keepMonths: keepMonths.default(6),
  readiness: labReadinessSchema.default({ done: [], dismissed: false }),
});
export type SettingsResponse = z.infer<typeof settingsResponseSchema>;
