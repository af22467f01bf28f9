import type { PatientInvoiceView } from '@orvane/application';
import { UNHELD_PATIENT } from '../../patients/patient-text.ts';

export const NOBODY_KNOWN = 'someone not on this computer';

/** The name of the staff member who made a record, or a general text if this computer doesn't know the name. */
export const staffName = ({ staffNames }: Pick<PatientInvoiceView, 'staffNames'>, staffId: string): string =>
  staffNames[staffId] ?? NOBODY_KNOWN;

export function invoicePatientNameAndPhone({ patient }: Pick<PatientInvoiceView, 'patient'>): string {
  if (!patient) return UNHELD_PATIENT;
  return patient.phone === null ? patient.name : `${patient.name} · ${patient.phone}`;
}

/** Adds "Dr" to a doctor's name, unless the lab has stored the name with it. */
export const doctorTitled = (name: string): string => (/^dr\b/i.test(name) ? name : `Dr ${name}`);
