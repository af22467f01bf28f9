/*
 * Checks requests about a single conflict, identified by its id.
 */
import { upTo, uuid } from '@orvane/contracts';
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { expectedSchema } from './patients.ts';
import { idSchema } from './shared.ts';

export const conflictCurrentSchema = idSchema;
/**
 * Trimming comes before the length check, so outer spaces don't count towards the maximum.
 */
export const resolveConflictSchema = z.strictObject({
  id: uuid,
  choice: z.enum(['keep-current', 'apply-mine']),
  expected: expectedSchema.nullable(),
  reason: z.string().trim().refine(upTo(REASON_MAX)).optional(),
});
