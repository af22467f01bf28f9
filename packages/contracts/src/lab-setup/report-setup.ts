// The setup that every computer stores for releasing and printing reports offline, and the requests that change it.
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

/** `automatic` releases a test when it is submitted. `manual` means that an approver must release it. */
export const approvalModeSchema = z.enum(['automatic', 'manual']);
export type ApprovalMode = z.infer<typeof approvalModeSchema>;

export const setupPatientInvoiceReportSignatory = z.object({
  id: uuid,
  name: z.string(),
  qualifications: z.string().nullable(),
  signatureAssetId: uuid.nullable(),
  /** The signatory's staff id. Missing in responses of older servers. */
  staffId: uuid.nullish(),
});
export type SetupPatientInvoiceReportSignatory = z.infer<typeof setupPatientInvoiceReportSignatory>;

/**
 * The report setup. Unknown keys are dropped, except in the lab's details, the letterhead and pictures, where they are refused.
 */
export const reportSetupSchema = z.object({
  revision,
  approvalMode: approvalModeSchema,
  letterhead: letterheadSchema.nullable(),
  logo: heldImageSchema.optional(),
  letterheadDesigns: z.object({ reports: looseLetterheadDesignSchema, invoices: looseLetterheadDesignSchema }).optional(),
  labDetails: labDetailsSchema.nullish(),
  headerAssetId: uuid.nullable(),
  footerAssetId: uuid.nullable(),
  departments: z.array(
    z.object({
      code: z.string(),
      /** The signatories in the order in which they sign the department's reports. */
      patientInvoiceReportSignatories: z.array(setupPatientInvoiceReportSignatory),
    }),
  ),
  /** All people who may sign the lab's reports. */
  patientInvoiceReportSignatories: z.array(setupPatientInvoiceReportSignatory).optional(),
  /** All sources of tests (machines and outside labs), including retired ones. */
  sources: z.array(labSourceSchema).optional(),
  testSources: z.array(testSourcesSchema).optional(),
});
export type ReportSetup = z.infer<typeof reportSetupSchema>;

/** The report setup that is used until the first sync has fetched the lab's own, so that reports can already be printed. */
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

/** Saves the picture in the letterhead's header or footer. Null deletes the picture. */
export const letterheadImageRequestSchema = z.strictObject({
  slot: z.enum(['header', 'footer']),
  image: imageSchema.nullable(),
});
export type LetterheadImageRequest = z.infer<typeof letterheadImageRequestSchema>;
