import { patientDetailsSchema, uuid } from '@orvane/contracts';
import { PATIENT_MAX } from '@orvane/domain';
import { z } from 'zod';
import { limit, text } from './shared.ts';

const ageSchema = z.strictObject({ value: z.int().min(0), unit: z.enum(['years', 'months', 'days']) });

/**
 * Checks only the types and lengths of a patient's details. The domain rules decide whether the age and the date of birth are
 * possible.
 */
export const detailsSchema = z.strictObject({
  name: text(PATIENT_MAX.name),
  sex: patientDetailsSchema.shape.sex,
  age: ageSchema,
  birth: z.strictObject({ year: z.int(), month: z.int(), day: z.int() }).optional(),
  phone: text(PATIENT_MAX.phone).nullable(),
  address: text(PATIENT_MAX.address).nullable(),
});

/** The patient's details that the user last saw, to detect changes by others. */
export const expectedSchema = z.strictObject({ version: z.int().min(1), details: patientDetailsSchema.strict() });

export const updateSchema = z.strictObject({ patientId: uuid, expected: expectedSchema, details: detailsSchema });
export const listSchema = z.strictObject({
  search: text(200).optional(),
  limit,
  inAnyOrder: z.boolean().optional(),
  extra: limit.optional(),
});
