// Filters the list of referring doctors.
import type { PatientInvoiceDoctor } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';

type DoctorShow = 'offered' | 'hidden';

export const DOCTOR_SHOW: readonly { id: DoctorShow; label: string }[] = [
  { id: 'offered', label: 'Offered' },
  { id: 'hidden', label: 'Hidden' },
];

export type DoctorsView = { words: string; show: DoctorShow | null };

export const INITIAL_DOCTORS_VIEW: DoctorsView = { words: '', show: null };

/**
 * With null every doctor passes. With 'offered' the right side is false, so only doctors whose
 * `hidden` is false pass.
 */
const isShown = ({ hidden }: PatientInvoiceDoctor, show: DoctorShow | null) => show === null || hidden === (show === 'hidden');

/**
 * Ignores the search words, so the counts don't change while the user types a search.
 */
export const countDoctors = (doctors: readonly PatientInvoiceDoctor[], show: DoctorShow): number =>
  doctors.filter(doctor => isShown(doctor, show)).length;

/**
 * A doctor must pass both the filter and the search, which looks at the name, phone and
 * registration number.
 */
export function filterDoctors(doctors: readonly PatientInvoiceDoctor[], { words, show }: DoctorsView): PatientInvoiceDoctor[] {
  return doctors.filter(
    doctor => isShown(doctor, show) && isPartOfName(words, [doctor.name, doctor.phone, doctor.registrationNumber]),
  );
}
