// What every computer holds for releasing and printing reports offline, and the requests that change it.
import { z } from 'zod';
import { looseLetterheadDesignSchema } from '../letterhead/index.ts';
import {
  heldImageSchema,
  imageSchema,
  isNotBlank,
  labDetailsSchema,
  letterheadSchema,
  letterText,
  revision,
  uuid,
} from '../shared/index.ts';
import { MAX_PATIENT_INVOICE_REPORT_SIGNATORIES } from './signatory-limit.ts';
import { labSourceSchema, testSourcesSchema } from './sources.ts';

/** "automatic" releases a test when it is submitted; with "manual" it waits for an approver. */
export const approvalModeSchema = z.enum(['automatic', 'manual']);
export type ApprovalMode = z.infer<typeof approvalModeSchema>;

export const setupPatientInvoiceReportSignatory = z.object({
  id: uuid,
  name: z.string(),
  qualifications: z.string().nullable(),
  signatureAssetId: uuid.nullable(),
  /** An older server leaves it out. */
  staffId: uuid.nullish(),
});
export type SetupPatientInvoiceReportSignatory = z.infer<typeof setupPatientInvoiceReportSignatory>;

/** Open, but for the lab's details, its letterhead and its pictures: those are strict wherever they stand. */
export const reportSetupSchema = z.object({
  revision,
  approvalMode: approvalModeSchema,
  letterhead: letterheadSchema.nullable(),
  logo: heldImageSchema.optional(),
  /** The designs in force. */
  letterheadDesigns: z.object({ reports: looseLetterheadDesignSchema, invoices: looseLetterheadDesignSchema }).optional(),
  labDetails: labDetailsSchema.nullish(),
  headerAssetId: uuid.nullable(),
  footerAssetId: uuid.nullable(),
  departments: z.array(
    z.object({
      code: z.string(),
      /** In the order in which they sign the department's reports. */
      patientInvoiceReportSignatories: z.array(setupPatientInvoiceReportSignatory),
    }),
  ),
  /** Every signatory of the lab. */
  patientInvoiceReportSignatories: z.array(setupPatientInvoiceReportSignatory).optional(),
  /** Every source, retired ones too. */
  sources: z.array(labSourceSchema).optional(),
  testSources: z.array(testSourcesSchema).optional(),
});
export type ReportSetup = z.infer<typeof reportSetupSchema>;

/** Stands in until the first sync has brought the lab's own: printing never waits for it. */
export const NO_REPORT_SETUP: ReportSetup = {
  revision: '',
  approvalMode: 'automatic',
  letterhead: null,
  headerAssetId: null,
  footerAssetId: null,
  departments: [],
};

export const approvalModeRequestSchema = z.strictObject({ mode: approvalModeSchema });
export type ApprovalModeRequest = z.infer<typeof approvalModeRequestSchema>;

export const patientInvoiceReportDepartmentSignatoriesRequestSchema = z.strictObject({
  departmentCode: letterText(50).refine(isNotBlank),
  patientInvoiceReportSignatoryIds: z.array(uuid).max(MAX_PATIENT_INVOICE_REPORT_SIGNATORIES),
});
export type PatientInvoiceReportDepartmentSignatoriesRequest = z.infer<
  typeof patientInvoiceReportDepartmentSignatoriesRequestSchema
>;

/** A null picture clears the slot. */
export const letterheadImageRequestSchema = z.strictObject({
  slot: z.enum(['header', 'footer']),
  image: imageSchema.nullable(),
});
export type LetterheadImageRequest = z.infer<typeof letterheadImageRequestSchema>;
