// What the bench enters for a test, and what a person says when taking a step back or aside.
import { REASON_MAX, REMARK_MAX, VALUE_MAX } from '@orvane/domain';
import { z } from 'zod';
import { parameterCode } from '../catalog/index.ts';
import { displayNameSchema, letterText, requiredText, uuid } from '../shared/index.ts';

/** "no-check" prints the value without judging it. */
export const markSchema = z.enum(['high', 'low', 'abnormal', 'normal', 'no-check']);
export type Mark = z.infer<typeof markSchema>;

export const resultEntrySchema = z.strictObject({
  code: parameterCode,
  /** As typed; may be empty. */
  value: letterText(VALUE_MAX, true),
  /** A person typed the value of a calculated parameter. */
  calculatedOverride: z.boolean(),
  /** A person's mark in place of the worked-out one. */
  markOverride: markSchema.nullable(),
});
export type ResultEntry = z.infer<typeof resultEntrySchema>;

/** A test's remark, which travels with its results. */
export const remarkSchema = letterText(REMARK_MAX, true);

/** Trimmed before its length counts. */
export const labReasonSchema = requiredText(REASON_MAX);

/** A signatory as a release keeps it: reports print this copy whatever the report setup says later. */
export const patientInvoiceReportSignatoryCopySchema = z.strictObject({
  name: displayNameSchema,
  qualifications: letterText(200).nullable(),
  signatureAssetId: uuid.nullable(),
  staffId: uuid.nullish(),
});
export type PatientInvoiceReportSignatoryCopy = z.infer<typeof patientInvoiceReportSignatoryCopySchema>;
