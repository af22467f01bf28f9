// How administrators change the lab's tests and packages on the lab's server. Every request is strict.
import { z } from 'zod';
import { displayNameSchema, letterText, upTo, uuid } from '../shared/index.ts';
import { ruleShape } from './reference-rules.ts';
import { entryOrder, fieldPath, parameterShape, price, testShape } from './test-shapes.ts';

/** The empty text stands for a rule that is new. */
const ruleId = z.union([z.literal(''), uuid]);

export const saveRule = z.strictObject({ ...ruleShape, id: ruleId, verified: z.boolean() });

/** Where the test runs has a request of its own. */
export const catalogTestSaveRequestSchema = z.strictObject({
  /** Absent leaves the price, and the active flag below, as they are. */
  pricePaise: price.optional(),
  active: z.boolean().optional(),
  content: z.strictObject({
    ...testShape,
    entryOrder: entryOrder.optional(),
    parameters: z.array(z.strictObject({ ...parameterShape, hidden: z.boolean(), rules: z.array(saveRule).max(100) })).max(200),
  }),
});
export type CatalogTestSaveRequest = z.infer<typeof catalogTestSaveRequestSchema>;

const { assumed: _, ...checkedRuleShape } = ruleShape;

/** The whole rule list of one parameter: each applies from the save on, and a rule left out is deleted. */
export const rulesSaveRequestSchema = z.strictObject({
  rules: z.array(z.strictObject({ ...checkedRuleShape, id: ruleId })).max(100),
});
export type RulesSaveRequest = z.infer<typeof rulesSaveRequestSchema>;

/** Names a source one way only; the server makes the source of an equipment or a vendor on its first use. */
export const sourceRefSchema = z.union([
  z.strictObject({ sourceId: uuid }),
  z.strictObject({ equipmentId: uuid }),
  z.strictObject({ vendorId: uuid }),
]);
export type SourceRef = z.infer<typeof sourceRefSchema>;

/** Takes a master test into the lab's catalog. */
export const enableRequestSchema = z.strictObject({
  masterCatalogTestId: uuid,
  pricePaise: price,
  /** Absent takes what the master suggests. */
  shortCode: letterText(30).optional(),
  /** Absent takes the lab's first equipment. */
  defaultSource: sourceRefSchema.optional(),
});
export type EnableRequest = z.infer<typeof enableRequestSchema>;

export const catalogTestDefaultSourceRequestSchema = z.strictObject({ defaultSourceId: uuid });
export type CatalogTestDefaultSourceRequest = z.infer<typeof catalogTestDefaultSourceRequestSchema>;

export const packageRequestSchema = z.strictObject({
  shortCode: letterText(30),
  name: displayNameSchema,
  pricePaise: price,
  testIds: z.array(uuid).min(1).max(200),
  /** Absent leaves it as it is; a new package is active. */
  active: z.boolean().optional(),
});
export type PackageRequest = z.infer<typeof packageRequestSchema>;

/** Why the server does not save a test's content, beside the field that it concerns. */
export const contentProblemSchema = z.object({
  path: fieldPath,
  problem: z
    .string()
    .refine(upTo(50))
    .regex(/^[A-Z][A-Z0-9_]*$/),
});
export type ContentProblem = z.infer<typeof contentProblemSchema>;

export const problemsSchema = z.array(contentProblemSchema).max(500);
