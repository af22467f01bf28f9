/*
 * Checks the payloads for the test catalog: searching, saving tests and packages, reviewing
 * updates, rules and equipment. Most schemas extend a shared contract with the id of the record
 * concerned. Those written out here are strict, so an unknown key is rejected instead of ignored.
 */
import {
  catalogTestDefaultSourceRequestSchema,
  catalogTestSaveRequestSchema,
  packageRequestSchema,
  paise,
  reviewDecisionSchema,
  rulesSaveRequestSchema,
  saveEquipmentRequestSchema,
  sourceRefSchema,
  uuid,
} from '@orvane/contracts';
import { z } from 'zod';
import { text } from './shared.ts';

export const searchMasterSchema = z.strictObject({ q: text(200) });

/**
 * Both variants below share these fields, so a new test and an existing one are held to the same
 * rules for content and price.
 */
const saved = { content: catalogTestSaveRequestSchema.shape.content, pricePaise: paise };
/** A test to save. Only a new test can include `defaultSource`, the machine or outside lab that usually runs the test. */
export const saveCatalogTestSchema = z.union([
  z.strictObject({ id: z.null(), ...saved, defaultSource: sourceRefSchema.optional() }),
  z.strictObject({ id: uuid, ...saved }),
]);

export const testActiveSchema = z.strictObject({ id: uuid, active: z.boolean() });
export const defaultSourceSchema = catalogTestDefaultSourceRequestSchema.extend({ id: uuid });
export const savePackageSchema = packageRequestSchema.extend({ id: uuid.optional() });
export const confirmCatalogTestUpdateReviewSchema = reviewDecisionSchema.extend({ catalogTestId: uuid });
export const dismissCatalogTestUpdateReviewSchema = z.strictObject({ catalogTestId: uuid, toVersion: z.int().min(1) });
export const verifyRuleSchema = z.strictObject({ ruleId: uuid, confirmAssumed: z.boolean() });
/**
 * A parameter code is a capital letter followed by at most 15 capitals, digits or underscores.
 * `HB_1` passes, but `1HB` and `hb` don't.
 */
export const saveRulesSchema = rulesSaveRequestSchema.extend({
  testId: uuid,
  parameterCode: z.string().regex(/^[A-Z][A-Z0-9_]{0,15}$/),
});

/**
 * `safeExtend` adds the `id` while keeping the refinements of the contract's schema. The transform
 * then separates the two, so that `{ id, ...fields }` becomes `{ id, body: fields }`, and `id` is
 * undefined if it was left out.
 */
export const saveEquipmentSchema = saveEquipmentRequestSchema
  .safeExtend({ id: uuid.optional() })
  .transform(({ id, ...body }) => ({ id, body }));
