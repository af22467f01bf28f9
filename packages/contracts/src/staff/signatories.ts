// The staff members who sign reports. Lists don't contain their signature pictures, which are requested separately.
import { z } from 'zod';
import { IMAGE_TYPES, imageSchema, instant, letterText, requestId, uuid } from '../shared/index.ts';

export const patientInvoiceReportSignatoryCreateRequestSchema = z.strictObject({
  staffId: requestId,
  qualifications: letterText(200).nullish(),
  /** The signature picture. In an update, null deletes it. */
  signature: imageSchema.nullish(),
  sortOrder: z.int().min(0).max(1000).optional(),
});
export type PatientInvoiceReportSignatoryCreateRequest = z.infer<typeof patientInvoiceReportSignatoryCreateRequestSchema>;

export const patientInvoiceReportSignatoryUpdateRequestSchema = patientInvoiceReportSignatoryCreateRequestSchema
  .partial()
  .extend({
    /** True removes the signatory from new reports, but not from earlier ones. False makes the signatory available again. */
    retired: z.boolean().optional(),
  });
export type PatientInvoiceReportSignatoryUpdateRequest = z.infer<typeof patientInvoiceReportSignatoryUpdateRequestSchema>;

export const patientInvoiceReportSignatorySummarySchema = z.object({
  id: uuid,
  name: z.string(),
  staffId: uuid.optional(),
  staffDeactivated: z.boolean().optional(),
  qualifications: z.string().nullable(),
  hasSignature: z.boolean(),
  signatureType: z.enum(IMAGE_TYPES).nullable(),
  sortOrder: z.int(),
  retiredAt: instant.nullable(),
});
export type PatientInvoiceReportSignatorySummary = z.infer<typeof patientInvoiceReportSignatorySummarySchema>;

/** The staff members who can be chosen as signatories. Also available to users who may manage settings but not staff. */
export const patientInvoiceReportSignatoryStaffSchema = z.object({ id: uuid, name: z.string(), active: z.boolean() });
export type PatientInvoiceReportSignatoryStaff = z.infer<typeof patientInvoiceReportSignatoryStaffSchema>;
