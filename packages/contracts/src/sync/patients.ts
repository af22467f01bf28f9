// Requests about a single patient: earlier results, the data stored on the server, and the user's decision after conflicting
// changes.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { instant, upTo, uuid } from '../shared/index.ts';

/**
 * The released value of each parameter from the patient's latest invoice that has one. `placedAt` is the time of that invoice.
 * `unit` and `placedAt` are missing if the server doesn't send them.
 */
export const earlierResultsSchema = z.object({
  results: z.array(
    z.object({
      testId: uuid,
      code: z.string().min(1),
      value: z.string(),
      unit: z.string().optional(),
      placedAt: instant.optional(),
      releasedAt: instant,
    }),
  ),
});
export type EarlierResults = z.infer<typeof earlierResultsSchema>;

export const currentPatientResponseSchema = z.object({
  version: z.int().min(1),
  /**
   * The patient as stored on the server. This schema doesn't check the patient's fields, so the code that uses them must do so.
   */
  state: z.record(z.string(), z.unknown()),
  changedBy: z.string().nullable(),
});
export type CurrentPatientResponse = z.infer<typeof currentPatientResponseSchema>;

export const resolveConflictRequestSchema = z.strictObject({
  resolution: z.enum(['kept-current', 'applied-mine']),
  reason: z.string().trim().refine(upTo(REASON_MAX)).optional(),
});
export type ResolveConflictRequest = z.infer<typeof resolveConflictRequestSchema>;

/**
 * The response to a user's decision between two versions of a patient's data. `nothing-logged` means that the server has no
 * record of the conflict. The lab computer must then add the decision to the audit log.
 */
export const resolveConflictResponseSchema = z.object({ status: z.enum(['resolved', 'nothing-logged']) });
export type ResolveConflictResponse = z.infer<typeof resolveConflictResponseSchema>;
