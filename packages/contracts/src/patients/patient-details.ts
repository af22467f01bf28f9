// A patient's details on the wire: their form only, since the rules of patients judge what they say.
import { SEXES } from '@orvane/domain/patients';
import { z } from 'zod';

export const patientDetailsSchema = z.object({
  name: z.string(),
  sex: z.enum(SEXES),
  birth: z.strictObject({
    year: z.int(),
    month: z.int().min(1).max(12).nullable(),
    day: z.int().min(1).max(31).nullable(),
  }),
  phone: z.string().nullable(),
  address: z.string().nullable(),
});
export type { PatientDetails } from '@orvane/domain/patients';
