// How clients, vendors and referring doctors are reached: tidied where a person saves it, open where it is read.
import { z } from 'zod';
import { upTo } from '../shared/index.ts';

const blankToNull = (text: string): string | null => text || null;

const oneLineText = /^\P{Cc}*$/u;

// Tabs and both line ends may stand in an address that was pasted from elsewhere.
const severalLinesText = /^[\P{Cc}\t\n\r]*$/u;

/** One line of at most `max` units; blank text becomes null. */
const line = (max: number) => z.string().trim().refine(upTo(max)).regex(oneLineText).transform(blankToNull);

/** Several lines of at most `max` units in all; blank text becomes null. */
const lines = (max: number) => z.string().trim().refine(upTo(max)).regex(severalLinesText).transform(blankToNull);

const email = z
  .string()
  .trim()
  .refine(upTo(254))
  .pipe(z.union([z.literal(''), z.email()]))
  .transform(blankToNull);

/** Absent keeps what is stored, null clears it: the two stay apart on the way to the server. */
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
