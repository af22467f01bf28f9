// The lab's catalog of tests and packages, which every computer stores for offline work. Unknown keys are accepted at every
// level.
import { z } from 'zod';
import { count, instant, paise, revision, uuid } from '../shared/index.ts';
import { readMasterCatalogTestContentSchema } from './master.ts';
import { readRuleShape } from './reference-rules.ts';
import { entryOrder, fieldPath, readParameterShape, readTestShape } from './test-shapes.ts';

/** A normal range. Until a user verifies the range, it marks no result as high or low. */
export const labRule = z
  .object({
    ...readRuleShape,
    id: uuid,
    verified: z.boolean(),
    verifiedAt: instant.nullable(),
    verifiedBy: uuid.nullable(),
  })
  .refine(
    rule => (rule.verifiedAt !== null) === rule.verified && (rule.verifiedBy !== null) === rule.verified,
    'A verified rule says when and by whom; an unverified one says neither',
  );
export type LabRule = z.infer<typeof labRule>;

export const catalogParameterSchema = z.object({
  ...readParameterShape,
  /** True if the parameter is neither reported nor copied into lab orders. */
  hidden: z.boolean(),
  rules: z.array(labRule).max(100),
});
export type CatalogParameter = z.infer<typeof catalogParameterSchema>;

export const catalogTestContentSchema = z.object({
  ...readTestShape,
  entryOrder: entryOrder.optional(),
  parameters: z.array(catalogParameterSchema).max(200),
});
export type CatalogTestContent = z.infer<typeof catalogTestContentSchema>;

export const catalogTestSchema = z.object({
  id: uuid,
  /** The test of the master catalog from which this test comes. Null if the lab created the test itself. */
  masterCatalogTestId: uuid.nullable(),
  masterVersion: z.int().nullable(),
  pricePaise: paise,
  active: z.boolean(),
  content: catalogTestContentSchema,
  /** The fields in which the lab has replaced the values of the master catalog by its own. */
  overridden: z.array(fieldPath),
  defaultSourceId: uuid,
  suggestedPricePaise: paise.nullish(),
});
export type CatalogTest = z.infer<typeof catalogTestSchema>;

export const catalogTestDetailSchema = catalogTestSchema.extend({
  /** This test's content in the master catalog, in the version on which the lab's test is based. */
  masterContent: readMasterCatalogTestContentSchema.nullish(),
});
export type CatalogTestDetail = z.infer<typeof catalogTestDetailSchema>;

export const packageSchema = z.object({
  id: uuid,
  shortCode: z.string(),
  name: z.string(),
  pricePaise: paise,
  testIds: z.array(uuid),
  active: z.boolean(),
});
export type Package = z.infer<typeof packageSchema>;

export const catalogSnapshotSchema = z.object({
  revision,
  /** All tests, including inactive ones, which aren't sold. */
  tests: z.array(catalogTestSchema),
  packages: z.array(packageSchema),
  pendingCatalogTestUpdateReviews: count,
  /** The departments in the order in which reports list them. */
  departments: z.array(z.object({ code: z.string(), name: z.string() })).optional(),
  analytes: z.array(z.object({ code: z.string(), name: z.string(), loincCode: z.string().nullable() })).optional(),
});
export type CatalogSnapshot = z.infer<typeof catalogSnapshotSchema>;
