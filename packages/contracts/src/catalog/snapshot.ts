// The lab's own catalog as every computer holds it for offline work. Open at every depth.
import { z } from 'zod';
import { count, instant, paise, revision, uuid } from '../shared/index.ts';
import { readMasterCatalogTestContentSchema } from './master.ts';
import { readRuleShape } from './reference-rules.ts';
import { entryOrder, fieldPath, readParameterShape, readTestShape } from './test-shapes.ts';

/** Only a verified rule marks results; an unverified one is a suggestion. */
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
  /** Neither reported nor copied into lab orders. */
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
  /** Null for a test of the lab's own. */
  masterCatalogTestId: uuid.nullable(),
  masterVersion: z.int().nullable(),
  pricePaise: paise,
  active: z.boolean(),
  content: catalogTestContentSchema,
  /** The fields in which the lab left the master. */
  overridden: z.array(fieldPath),
  defaultSourceId: uuid,
  suggestedPricePaise: paise.nullish(),
});
export type CatalogTest = z.infer<typeof catalogTestSchema>;

export const catalogTestDetailSchema = catalogTestSchema.extend({
  /** Of the master version that the test follows. */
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
  /** Inactive tests may be among them; they are not sold. */
  tests: z.array(catalogTestSchema),
  packages: z.array(packageSchema),
  pendingCatalogTestUpdateReviews: count,
  /** In the lab's order, which reports follow. */
  departments: z.array(z.object({ code: z.string(), name: z.string() })).optional(),
  analytes: z.array(z.object({ code: z.string(), name: z.string(), loincCode: z.string().nullable() })).optional(),
});
export type CatalogSnapshot = z.infer<typeof catalogSnapshotSchema>;
