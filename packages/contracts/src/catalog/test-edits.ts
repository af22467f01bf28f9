// Requests by which administrators change the lab's tests and packages on the server. Unknown keys are refused.
import { z } from 'zod';
import { displayNameSchema, letterText, upTo, uuid } from '../shared/index.ts';
import { ruleShape } from './reference-rules.ts';
import { entryOrder, fieldPath, parameterShape, price, testShape } from './test-shapes.ts';

/** The id of a rule, or an empty text for a new rule. */
const ruleId = z.union([z.literal(''), uuid]);

export const saveRule = z.strictObject({ ...ruleShape, id: ruleId, verified: z.boolean() });

/** Saves a test. A separate request changes which machine or outside lab runs it. */
export const catalogTestSaveRequestSchema = z.strictObject({
  /** If `pricePaise` or `active` is missing, the stored value stays. */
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

/** All rules of one parameter. They apply as soon as they are saved. Rules that are missing in the list are deleted. */
export const rulesSaveRequestSchema = z.strictObject({
  rules: z.array(z.strictObject({ ...checkedRuleShape, id: ruleId })).max(100),
});
export type RulesSaveRequest = z.infer<typeof rulesSaveRequestSchema>;

/** The machine (equipment) or outside lab (vendor) that runs a test. If no source id exists yet, the server creates one. */
export const sourceRefSchema = z.union([
  z.strictObject({ sourceId: uuid }),
  z.strictObject({ equipmentId: uuid }),
  z.strictObject({ vendorId: uuid }),
]);
export type SourceRef = z.infer<typeof sourceRefSchema>;

/** A request to add a test of the master catalog to the lab's catalog. */
export const enableRequestSchema = z.strictObject({
  masterCatalogTestId: uuid,
  pricePaise: price,
  /** If missing, the test's short code in the master catalog is used. */
  shortCode: letterText(30).optional(),
  /** The machine or outside lab that runs the test. If missing, this is the lab's first equipment that isn't retired. */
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
  /** If missing, an existing package keeps its state, and a new one is active. */
  active: z.boolean().optional(),
});
export type PackageRequest = z.infer<typeof packageRequestSchema>;

/** A reason why the server refuses a test's content, with the field concerned. */
export const contentProblemSchema = z.object({
  path: fieldPath,
  problem: z
    .string()
    .refine(upTo(50))
    .regex(/^[A-Z][A-Z0-9_]*$/),
});
export type ContentProblem = z.infer<typeof contentProblemSchema>;

export const problemsSchema = z.array(contentProblemSchema).max(500);
