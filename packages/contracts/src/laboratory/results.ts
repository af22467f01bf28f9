// The results that are entered for a test, and the reasons that users give for steps such as rejecting a sample.
import { REASON_MAX, REMARK_MAX, VALUE_MAX } from '@orvane/domain';
import { z } from 'zod';
import { parameterCode } from '../catalog/index.ts';
import { displayNameSchema, letterText, requiredText, uuid } from '../shared/index.ts';

/** `no-check` means that the value is printed without being judged. */
export const markSchema = z.enum(['high', 'low', 'abnormal', 'normal', 'no-check']);
export type Mark = z.infer<typeof markSchema>;

export const resultEntrySchema = z.strictObject({
  code: parameterCode,
  /** The value as the user typed it. It may be empty. */
  value: letterText(VALUE_MAX, true),
  /** True if a user has overridden a calculated value. */
  calculatedOverride: z.boolean(),
  /** A mark, such as "high", that a user set by hand. It replaces the calculated mark. */
  markOverride: markSchema.nullable(),
});
export type ResultEntry = z.infer<typeof resultEntrySchema>;

/** The remark on a test, which is saved together with its results. */
export const remarkSchema = letterText(REMARK_MAX, true);

/** The reason is trimmed before its length is checked. */
export const labReasonSchema = requiredText(REASON_MAX);

/**
 * The details of a person who signs reports, copied when a test is released. Later changes to the setup don't affect this copy.
 */
export const patientInvoiceReportSignatoryCopySchema = z.strictObject({
  name: displayNameSchema,
  qualifications: letterText(200).nullable(),
  signatureAssetId: uuid.nullable(),
  staffId: uuid.nullish(),
});
export type PatientInvoiceReportSignatoryCopy = z.infer<typeof patientInvoiceReportSignatoryCopySchema>;
