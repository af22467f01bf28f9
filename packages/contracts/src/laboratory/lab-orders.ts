// The lab order that an invoice opens: its tests, and the patient as they were at that moment.
import { SEXES, UNITS } from '@orvane/domain/patients';
import { z } from 'zod';
import { patientInvoiceItemSchema } from '../invoicing/index.ts';
import { count, day, paise, uuid } from '../shared/index.ts';
import { copiedTestSchema } from './copied-tests.ts';

/** What results are judged by, so that editing the patient later cannot change how a value was marked. */
export const patientAtInvoicingSchema = z.strictObject({
  sex: z.enum(SEXES),
  age: z.strictObject({ value: count, unit: z.enum(UNITS) }),
});
export type PatientAtInvoicing = z.infer<typeof patientAtInvoicingSchema>;

export const patientOrderTestSchema = z.strictObject({
  /** The lab test's id, which each of its records names as `labTestId`. */
  id: uuid,
  /** A package item opens several tests. */
  patientInvoiceItemId: uuid,
  priority: patientInvoiceItemSchema.shape.priority,
  content: copiedTestSchema,
  /** Where the test runs unless it is moved. */
  sourceId: uuid,
  listPricePaise: paise.optional(),
});
export type PatientOrderTest = z.infer<typeof patientOrderTestSchema>;

export const patientOrderOpenedSchema = z.strictObject({
  patientInvoiceId: uuid,
  labBusinessDay: day,
  /** Absent only in orders of older versions. */
  patient: patientAtInvoicingSchema.optional(),
  tests: z.array(patientOrderTestSchema).min(1),
});
export type PatientOrderOpened = z.infer<typeof patientOrderOpenedSchema>;
