// Labs copy tests from the master catalog. When a test has changed there, the lab reviews it: for each field, it keeps its own
// value or takes the new one.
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
  /**
   * Why the lab may want to keep its value. `OVERRIDDEN`: the lab has changed this field itself. `IN_USE`: the new value could
   * break something else in the lab's test, such as a formula or a verified rule.
   */
  reason: z.enum(['OVERRIDDEN', 'IN_USE']).optional(),
});
export type ReviewItem = z.infer<typeof reviewItemSchema>;

export const catalogTestUpdateReviewSchema = z.object({
  catalogTestId: uuid,
  testName: z.string(),
  /**
   * The old version of the test in the master catalog, with which the new version is compared. 0 means that the new version is
   * compared with the lab's own test.
   */
  fromVersion: z.int(),
  toVersion: z.int(),
  kind: z.enum(['update', 'link']),
  items: z.array(reviewItemSchema),
});
export type CatalogTestUpdateReview = z.infer<typeof catalogTestUpdateReviewSchema>;
