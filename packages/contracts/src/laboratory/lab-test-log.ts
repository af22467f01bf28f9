// The steps recorded for a lab test. Each step is an event, so its `type` must also be listed in `events/event-types.ts`.
import { z } from 'zod';
import { day, instant, uuid } from '../shared/index.ts';
import { labReasonSchema, patientInvoiceReportSignatoryCopySchema, remarkSchema, resultEntrySchema } from './results.ts';

const record = { labTestId: uuid, labBusinessDay: day };

/** `after` is the id of the test's previous record, or null for the first record. */
const chained = { ...record, after: uuid.nullable() };

export const resultEntries = z.array(resultEntrySchema).max(200);

const reported = {
  results: resultEntries,
  remark: remarkSchema,
  patientInvoiceReportSignatories: z.array(patientInvoiceReportSignatoryCopySchema).max(20),
};

export const labTestLogSchema = z.discriminatedUnion('type', [
  z.strictObject({ type: z.literal('LabTestSampleCollected'), ...chained, collectedBy: uuid, collectedAt: instant }),
  z.strictObject({ type: z.literal('LabTestSampleRejected'), ...chained, reason: labReasonSchema }),
  z.strictObject({ type: z.literal('LabTestSampleCollectionUndone'), ...chained }),
  z.strictObject({ type: z.literal('LabTestResultsSaved'), ...chained, results: resultEntries, remark: remarkSchema }),
  z.strictObject({ type: z.literal('LabTestSubmitted'), ...chained }),
  z.strictObject({ type: z.literal('LabTestSentBack'), ...chained, note: labReasonSchema }),
  z.strictObject({ type: z.literal('LabTestReleased'), ...chained, mode: z.enum(['auto', 'approved']), ...reported }),
  z.strictObject({ type: z.literal('LabTestRevised'), ...chained, reason: labReasonSchema, ...reported }),
  z.strictObject({ type: z.literal('LabTestMarkedNotDone'), ...chained, reason: labReasonSchema }),
  z.strictObject({ type: z.literal('LabTestReopened'), ...chained, reason: labReasonSchema }),
  z.strictObject({ type: z.literal('LabTestSloBreachReasonAdded'), ...record, reason: labReasonSchema }),
  z.strictObject({ type: z.literal('LabTestClaimed'), ...record }),
  z.strictObject({ type: z.literal('LabTestSourceChanged'), ...record, sourceId: uuid }),
]);
export type LabTestLog = z.infer<typeof labTestLogSchema>;
