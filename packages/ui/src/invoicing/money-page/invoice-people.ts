import type { PatientInvoiceView } from '@orvane/application';
import { UNHELD_PATIENT } from '../../patients/patient-text.ts';

export const NOBODY_KNOWN = 'someone not on this computer';

/** Whoever made a record, as far as this computer's staff list tells. */
export const staffName = ({ staffNames }: Pick<PatientInvoiceView, 'staffNames'>, staffId: string): string =>
  staffNames[staffId] ?? NOBODY_KNOWN;

export function whoseInvoice({ patient }: Pick<PatientInvoiceView, 'patient'>): string {
  if (!patient) return UNHELD_PATIENT;
  return patient.phone === null ? patient.name : `${patient.name} · ${patient.phone}`;
}

/** Many labs store their doctors with the title in front. */
export const doctorTitled = (name: string): string => (/^dr\b/i.test(name) ? name : `Dr ${name}`);
