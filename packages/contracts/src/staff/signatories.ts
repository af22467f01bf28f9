// The members of staff who sign reports. Their signature pictures are fetched apart; no list carries them.
import { z } from 'zod';
import { IMAGE_TYPES, imageSchema, instant, letterText, requestId, uuid } from '../shared/index.ts';

export const patientInvoiceReportSignatoryCreateRequestSchema = z.strictObject({
  staffId: requestId,
  qualifications: letterText(200).nullish(),
  /** Null deletes the picture. */
  signature: imageSchema.nullish(),
  sortOrder: z.int().min(0).max(1000).optional(),
});
export type PatientInvoiceReportSignatoryCreateRequest = z.infer<typeof patientInvoiceReportSignatoryCreateRequestSchema>;

export const patientInvoiceReportSignatoryUpdateRequestSchema = patientInvoiceReportSignatoryCreateRequestSchema
  .partial()
  .extend({
    /** A retired signatory stays on earlier reports; false brings them back. */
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

/** What the picker shows, for a person who may manage settings but not staff. */
export const patientInvoiceReportSignatoryStaffSchema = z.object({ id: uuid, name: z.string(), active: z.boolean() });
export type PatientInvoiceReportSignatoryStaff = z.infer<typeof patientInvoiceReportSignatoryStaffSchema>;
