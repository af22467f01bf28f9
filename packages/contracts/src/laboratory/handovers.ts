// A record of handing a report or an invoice to the patient, on paper or digitally.
import { z } from 'zod';
import { day, letterText, paise, uuid } from '../shared/index.ts';
import { labReasonSchema } from './results.ts';

export const REPORT_TESTS_MAX = 200;

export const patientInvoiceHandoverSchema = z.strictObject({
  patientInvoiceId: uuid,
  labBusinessDay: day,
  document: z.enum(['patient-invoice-report', 'patient-invoice']),
  how: z.enum(['printed', 'digital']),
  /** The tests on the report. `version` starts at 1 and grows by one with each correction of the results. */
  tests: z.array(z.strictObject({ labTestId: uuid, version: z.int().min(1) })).max(REPORT_TESTS_MAX),
  phone: letterText(50).nullable(),
  balanceDuePaise: paise,
  /** Why the report was handed over although a balance was due. */
  goAheadReason: labReasonSchema.nullable(),
});
export type PatientInvoiceHandover = z.infer<typeof patientInvoiceHandoverSchema>;
