// Contact details of clients, vendors and referring doctors. Requests are trimmed and checked, but stored data is read without
// checks.
import { z } from 'zod';
import { upTo } from '../shared/index.ts';

const blankToNull = (text: string): string | null => text || null;

const oneLineText = /^\P{Cc}*$/u;

// Pasted postal addresses may contain tabs, and the line breaks of Windows or Unix.
const severalLinesText = /^[\P{Cc}\t\n\r]*$/u;

/** A single line of at most `max` UTF-16 units. Blank text becomes null. */
const line = (max: number) => z.string().trim().refine(upTo(max)).regex(oneLineText).transform(blankToNull);

/** One or more lines with at most `max` UTF-16 units in total. Blank text becomes null. */
const lines = (max: number) => z.string().trim().refine(upTo(max)).regex(severalLinesText).transform(blankToNull);

const email = z
  .string()
  .trim()
  .refine(upTo(254))
  .pipe(z.union([z.literal(''), z.email()]))
  .transform(blankToNull);

/** A field of a save request. If it is missing, the stored value stays. Null deletes the value. */
const saved = <Field extends z.ZodType>(field: Field) => field.nullable().optional();

const sharedRequestFields = {
  phone: saved(line(50)),
  alternatePhone: saved(line(50)),
  email: saved(email),
  address: saved(lines(500)),
  note: saved(lines(500)),
};

export const businessContactRequestShape = { contactPerson: saved(line(120)), ...sharedRequestFields };

export const patientInvoiceDoctorContactRequestShape = {
  ...sharedRequestFields,
  qualification: saved(line(120)),
  registrationNumber: saved(line(50)),
};

const read = z.string().nullable().optional();

const sharedFields = { phone: read, alternatePhone: read, email: read, address: read, note: read };

export const businessContactShape = { contactPerson: read, ...sharedFields };

export const patientInvoiceDoctorContactShape = { ...sharedFields, qualification: read, registrationNumber: read };
