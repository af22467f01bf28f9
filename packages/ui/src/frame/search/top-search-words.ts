// Texts and settings of the search box at the top of the window, such as the maximum number of results.
import type { Age } from '@orvane/domain';
import { ageLabel, sexLabel } from '../../patients/patient-text.ts';

/** How long typing must pause before patients and invoices are searched, in ms. */
export const WAIT_MS = 200;
/** The results contain at most this many patients, and at most this many invoices. */
export const LIMIT = 6;
/** The number of matching patients that are compared, to find out whether several have the same name. */
export const COMPARED_PATIENTS = 100;
/**
 * Patients and invoices are searched only after the user has typed at least this many characters. The application's own pages are
 * found from the first character.
 */
export const MIN_CHARACTERS = 2;

/** Describes a patient by sex and age, such as "F 34" or "M 8 months". */
export function whoText({ sex, age }: { sex: string; age: Age }): string {
  return `${sexLabel(sex).charAt(0)} ${age.unit === 'years' ? age.value : ageLabel(age)}`;
}

export function placeholderText(canPatients: boolean, canPatientInvoices: boolean): string {
  const others = [canPatients && 'patients', canPatientInvoices && 'invoices'].filter(kind => kind !== false);
  return `Ctrl+K  Search ${others.length > 0 ? `${others.join(', ')} or screens` : 'screens'}`;
}
