import {
  day,
  instant,
  labReasonSchema,
  letterheadChangeRequestSchema,
  letterheadDraftRequestSchema,
  patientInvoiceReportDepartmentSignatoriesRequestSchema,
  REPORT_TESTS_MAX,
  remarkSchema,
  resultEntries,
  upTo,
  uuid,
} from '@orvane/contracts';
import { whatsappNumber } from '@orvane/domain';
import { z } from 'zod';
import { goAheadReason, idSchema, labTestIds, MAX_LIST, patientInvoiceOnlySchema, secret } from './shared.ts';

/** Selects the invoices of one day, or only some of them by id. If the day is missing, the lab's current day is used. */
export const workInvoiceListSchema = z.strictObject({
  labBusinessDay: day.optional(),
  patientInvoiceIds: z.array(uuid).max(MAX_LIST).optional(),
});
export const sourceDaySchema = z.strictObject({ day: day.optional() });
export const findPatientInvoiceSchema = z.strictObject({ query: z.string().trim().min(1).refine(upTo(100)) });
export const worklistSchema = z.strictObject({
  departmentCode: patientInvoiceReportDepartmentSignatoriesRequestSchema.shape.departmentCode.nullish(),
  stage: z.enum(['collected', 'in-progress', 'submitted']).nullish(),
  lateOnly: z.boolean().optional(),
});
export const runSchema = z.strictObject({ testId: uuid });

const offset = z.int().min(0).max(100_000);
export const patientHistorySchema = z.strictObject({ patientInvoiceId: uuid, offset });
export const patientRecordSchema = z.strictObject({ patientId: uuid, offset });

export const labTestSchema = z.strictObject({ labTestId: uuid });
export const collectSchema = z.strictObject({ labTestIds, collectedBy: uuid, collectedAt: instant });
export const testReasonSchema = labTestSchema.extend({ reason: labReasonSchema });
export const sendBackSchema = labTestSchema.extend({ note: labReasonSchema });
export const chooseChainSchema = labTestSchema.extend({ chosenHeadId: uuid });
export const changeTestSourceSchema = z.strictObject({ labTestIds, sourceId: uuid });

/** A test in the version that the user last saw, to detect changes by others. */
const expectedTest = labTestSchema.extend({ expectedLatestId: uuid.nullable() });
export const saveResultsSchema = expectedTest.extend({ results: resultEntries, remark: remarkSchema });
export const reviseSchema = saveResultsSchema.extend({ reason: labReasonSchema, secret });
const expectedTests = z.array(expectedTest).min(1).max(MAX_LIST);
export const submitSchema = z.strictObject({ tests: expectedTests });
export const approveSchema = submitSchema.extend({ secret });

/** Accepts only normalised numbers, so that the message goes to exactly the number that the user saw. */
export const whatsappPhone = z.string().refine(phone => whatsappNumber(phone) === phone);
// A report may have at most this many tests. When it is given to the patient, a record with all its tests is stored, and this
// record can't list more.
const reportTests = labTestIds.max(REPORT_TESTS_MAX);
export const reportOutSchema = patientInvoiceOnlySchema.extend({ labTestIds: reportTests, goAheadReason });
export const reportPrintSchema = reportOutSchema.extend({ handOver: z.boolean().optional() });
export const reportSendSchema = reportOutSchema.extend({ phone: whatsappPhone });
export const patientInvoiceSendSchema = patientInvoiceOnlySchema.extend({ phone: whatsappPhone });
export const confirmSchema = z.strictObject({ confirmId: uuid });

export const letterheadIdSchema = idSchema;
export const letterheadVersionRequestSchema = idSchema.extend({ n: z.int().min(1) });
export const letterheadSaveDraftSchema = letterheadDraftRequestSchema.extend({ id: uuid });
export const letterheadChangeSchema = idSchema.extend({ input: letterheadChangeRequestSchema });
export const letterheadSpaceSchema = z.strictObject({ space: z.enum(['print', 'blank']) });
