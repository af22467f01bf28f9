// The lab's review of what changed in a master test: field by field, keep the lab's value or take the master's.
import { z } from 'zod';
import { uuid } from '../shared/index.ts';
import { fieldPath } from './test-shapes.ts';

const reviewChoice = z.enum(['keep', 'take']);
export type ReviewChoice = z.infer<typeof reviewChoice>;

export const reviewDecisionSchema = z.strictObject({
  toVersion: z.int().min(1),
  choices: z.record(fieldPath, reviewChoice),
});
export type ReviewDecision = z.infer<typeof reviewDecisionSchema>;

export const reviewItemSchema = z.object({
  path: fieldPath,
  kind: z.enum(['changed', 'added', 'removed']),
  masterBefore: z.unknown().optional(),
  masterAfter: z.unknown().optional(),
  labValue: z.unknown().optional(),
  defaultChoice: reviewChoice,
  /** The lab changed the field, or something else in its copy builds on it. */
  reason: z.enum(['OVERRIDDEN', 'IN_USE']).optional(),
});
export type ReviewItem = z.infer<typeof reviewItemSchema>;

export const catalogTestUpdateReviewSchema = z.object({
  catalogTestId: uuid,
  testName: z.string(),
  /** 0 for a link, which compares with the lab's own content instead of an earlier master version. */
  fromVersion: z.int(),
  toVersion: z.int(),
  kind: z.enum(['update', 'link']),
  items: z.array(reviewItemSchema),
});
export type CatalogTestUpdateReview = z.infer<typeof catalogTestUpdateReviewSchema>;
