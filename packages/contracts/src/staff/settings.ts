// The lab's settings, as administrators save them and as the server answers them.
import { z } from 'zod';
import { heldImageSchema, labDetailsSchema, letterheadOptionsSchema } from '../shared/index.ts';
import { timeZoneSchema } from './time-zones.ts';

/** Days a person may log in offline after their last online login. */
export const OFFLINE_DAYS_RANGE = { min: 1, max: 30 } as const;
/** Idle minutes before a session locks. */
export const LOCK_MINUTES_RANGE = { min: 1, max: 60 } as const;
/** The share of a turnaround target from which a test counts as at risk. */
export const SLO_AT_RISK_PERCENT_RANGE = { min: 50, max: 100 } as const;
/** Months of closed work that a computer holds. */
export const KEEP_MONTHS_RANGE = { min: 1, max: 120 } as const;

const within = (range: { min: number; max: number }) => z.int().min(range.min).max(range.max);

const offlineDays = within(OFFLINE_DAYS_RANGE);
const lockMinutes = within(LOCK_MINUTES_RANGE);
const sloAtRiskPercent = within(SLO_AT_RISK_PERCENT_RANGE);
/** Null keeps all closed work. */
const keepMonths = within(KEEP_MONTHS_RANGE).nullable();

/** How far the getting-ready checklist has come, and whether its card was put away. */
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

/** The details, the letterhead's options and the logo are null until a lab has saved them. */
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
