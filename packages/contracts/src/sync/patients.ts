// What a computer asks the server about one patient: earlier results, the current state, and the end of a conflict.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { instant, upTo, uuid } from '../shared/index.ts';

/** A returning patient's latest released value of each parameter. */
export const earlierResultsSchema = z.object({
  results: z.array(z.object({ testId: uuid, code: z.string().min(1), value: z.string(), releasedAt: instant })),
});
export type EarlierResults = z.infer<typeof earlierResultsSchema>;

export const currentPatientResponseSchema = z.object({
  version: z.int().min(1),
  /** The patient record as the server holds it; its reader narrows it to a patient. */
  state: z.record(z.string(), z.unknown()),
  changedBy: z.string().nullable(),
});
export type CurrentPatientResponse = z.infer<typeof currentPatientResponseSchema>;

export const resolveConflictRequestSchema = z.strictObject({
  resolution: z.enum(['kept-current', 'applied-mine']),
  reason: z.string().trim().refine(upTo(REASON_MAX)).optional(),
});
export type ResolveConflictRequest = z.infer<typeof resolveConflictRequestSchema>;

/** "nothing-logged": the server never held that change, so the computer logs the resolution itself. */
export const resolveConflictResponseSchema = z.object({ status: z.enum(['resolved', 'nothing-logged']) });
export type ResolveConflictResponse = z.infer<typeof resolveConflictResponseSchema>;
