// The format of a patient's details in requests and responses. Whether the details are valid is checked by the domain package.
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
