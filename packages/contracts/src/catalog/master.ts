// Schemas of the master catalog, from which labs copy tests.
import { z } from 'zod';
import { instant, letterText, paise, uuid } from '../shared/index.ts';
import { readRuleShape } from './reference-rules.ts';
import { ANALYTE_CODE, readParameterShape, readTestShape, type VALUE_SOURCE_FIELDS } from './test-shapes.ts';

const citation = letterText(100).optional();
const citations = { unit: citation, method: citation, referenceText: citation, rules: citation } satisfies Record<
  (typeof VALUE_SOURCE_FIELDS)[number],
  typeof citation
>;

/** The sources from which the master catalog took a parameter's values, such as a textbook. */
export const valueSourcesSchema = z.strictObject(citations);

export const readValueSourcesSchema = z.object(citations);

export const readMasterCatalogTestContentSchema = z.object({
  ...readTestShape,
  parameters: z
    .array(
      z.object({
        ...readParameterShape,
        sources: readValueSourcesSchema.optional(),
        rules: z.array(z.object(readRuleShape)).max(100),
      }),
    )
    .max(200),
  loincCode: letterText(20).nullish(),
  suggestedPricePaise: paise.nullable(),
  cghsCode: letterText(50).nullable(),
  starter: z.boolean().optional(),
});
export type ReadMasterCatalogTestContent = z.infer<typeof readMasterCatalogTestContentSchema>;

export const departmentSchema = z.object({
  code: z.string(),
  name: z.string(),
  sortOrder: z.int(),
  retiredAt: instant.nullable(),
});
export type Department = z.infer<typeof departmentSchema>;

/** A test of the master catalog that the lab doesn't use yet. */
export const masterOfferSchema = z.object({
  id: uuid,
  code: z.string(),
  name: z.string(),
  departmentCode: z.string(),
  latestVersion: z.int().nullable(),
  hasDraft: z.boolean(),
  retiredAt: instant.nullable(),
  shortCode: z.string(),
  suggestedPricePaise: paise.nullable(),
});
export type MasterOffer = z.infer<typeof masterOfferSchema>;

/** Something that lab tests measure, such as glucose. All labs share this list, and retired entries stay on it. */
export const analyteSchema = z.object({
  code: z.string().regex(ANALYTE_CODE),
  name: z.string(),
  loincCode: z.string().nullable(),
  defaultUnit: z.string(),
  aliases: z.array(z.string()),
  retired: z.boolean(),
});
export type Analyte = z.infer<typeof analyteSchema>;
