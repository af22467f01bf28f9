// A report or an invoice given to the patient, on paper or digitally.
import { z } from 'zod';
import { day, letterText, paise, uuid } from '../shared/index.ts';
import { labReasonSchema } from './results.ts';

/** The most tests that one report holds. */
export const REPORT_TESTS_MAX = 200;

export const patientInvoiceHandoverSchema = z.strictObject({
  patientInvoiceId: uuid,
  labBusinessDay: day,
  document: z.enum(['patient-invoice-report', 'patient-invoice']),
  how: z.enum(['printed', 'digital']),
  /** The released version of each test that went out. */
  tests: z.array(z.strictObject({ labTestId: uuid, version: z.int().min(1) })).max(REPORT_TESTS_MAX),
  phone: letterText(50).nullable(),
  balanceDuePaise: paise,
  /** Why a report went out while a balance was due. */
  goAheadReason: labReasonSchema.nullable(),
});
export type PatientInvoiceHandover = z.infer<typeof patientInvoiceHandoverSchema>;
