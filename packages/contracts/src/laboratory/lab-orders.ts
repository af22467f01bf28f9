// The lab order of an invoice: its tests, and the patient's sex and age on the day of the invoice.
import { SEXES, UNITS } from '@orvane/domain/patients';
import { z } from 'zod';
import { patientInvoiceItemSchema } from '../invoicing/index.ts';
import { count, day, paise, uuid } from '../shared/index.ts';
import { copiedTestSchema } from './copied-tests.ts';

/** The sex and age by which results are judged. They stay the same if the patient's record changes later. */
export const patientAtInvoicingSchema = z.strictObject({
  sex: z.enum(SEXES),
  age: z.strictObject({ value: count, unit: z.enum(UNITS) }),
});
export type PatientAtInvoicing = z.infer<typeof patientAtInvoicingSchema>;

export const patientOrderTestSchema = z.strictObject({
  /** The id of the lab test. Its records refer to it as `labTestId`. */
  id: uuid,
  /** The invoice item to which the test belongs. A package has several tests with the same item. */
  patientInvoiceItemId: uuid,
  priority: patientInvoiceItemSchema.shape.priority,
  content: copiedTestSchema,
  /** The machine or outside lab that runs the test at first. If the test is moved later, this id stays the same. */
  sourceId: uuid,
  listPricePaise: paise.optional(),
});
export type PatientOrderTest = z.infer<typeof patientOrderTestSchema>;

export const patientOrderOpenedSchema = z.strictObject({
  patientInvoiceId: uuid,
  labBusinessDay: day,
  /** The patient's sex and age on the day of the invoice. Missing only in orders from older versions of the application. */
  patient: patientAtInvoicingSchema.optional(),
  tests: z.array(patientOrderTestSchema).min(1),
});
export type PatientOrderOpened = z.infer<typeof patientOrderOpenedSchema>;
