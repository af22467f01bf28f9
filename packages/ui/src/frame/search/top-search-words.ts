// What the search of the top row says, and when it reads.
import type { Age } from '@orvane/domain';
import { ageLabel, sexLabel } from '../../patients/patient-text.ts';

/** How long typing must pause before patients and invoices are read, in ms. */
export const WAIT_MS = 200;
/** The most patients, and the most invoices, of one read. */
export const LIMIT = 6;
/** From this many characters on patients and invoices are read; screens match from the first. */
export const MIN_CHARACTERS = 2;

/** A found patient in short: "F 34", "M 8 months". */
export function whoText({ sex, age }: { sex: string; age: Age }): string {
  return `${sexLabel(sex).charAt(0)} ${age.unit === 'years' ? age.value : ageLabel(age)}`;
}

export function placeholderText(canPatients: boolean, canPatientInvoices: boolean): string {
  const others = [canPatients && 'patients', canPatientInvoices && 'invoices'].filter(kind => kind !== false);
  return `Ctrl+K  Search ${others.length > 0 ? `${others.join(', ')} or screens` : 'screens'}`;
}
