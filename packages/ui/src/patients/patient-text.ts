// The texts for a patient's sex, age and date of birth, which are the same on every screen.
import type { Age, Birth, PatientDetails, Sex } from '@orvane/domain';
import { SHORT_MONTH_NAMES } from '@orvane/templates/page';
import { count } from '../words/count.ts';

/** Shown instead of a patient's name if this computer has the invoice, but not yet the patient's record. */
export const UNHELD_PATIENT = 'A patient not on this computer';

export const SEX_OPTIONS: readonly { value: Sex; label: string }[] = [
  { value: 'female', label: 'Female' },
  { value: 'male', label: 'Male' },
  { value: 'other', label: 'Other' },
];

export const sexLabel = (sex: string): string => SEX_OPTIONS.find(({ value }) => value === sex)?.label ?? sex;

const DETAIL_LABELS: Readonly<Record<keyof PatientDetails, string>> = {
  name: 'Name',
  sex: 'Sex',
  birth: 'Born',
  phone: 'Phone',
  address: 'Address',
};

/** The fields of a patient's details, each with its label, in the order in which the screen shows them. */
export const PATIENT_FIELDS = Object.entries(DETAIL_LABELS) as [field: keyof PatientDetails, label: string][];

/** Returns an age such as "1 year" or "8 months". */
export const ageLabel = ({ value, unit }: Age): string => count(value, unit.slice(0, -1), unit);

/** Returns a date of birth as far as it is known, such as "1984", "Mar 2026" or "31 Oct 2026". */
export function birthText({ year, month, day }: Birth): string {
  if (month === null) return String(year);
  return [day, SHORT_MONTH_NAMES[month - 1] ?? month, year].filter(part => part !== null).join(' ');
}

/** Returns a short age such as "19 y", "4 m" or "6 d". */
export const shortAge = ({ value, unit }: Age): string => `${value} ${unit.charAt(0)}`;

/** Returns age and sex in their shortest form, such as "34 F" or "8 m M". */
export function shortAgeAndSex({ age: { value, unit }, sex }: Pick<Who, 'age' | 'sex'>): string {
  const shownUnit = unit === 'years' ? '' : `${unit.charAt(0)} `;
  return `${value} ${shownUnit}${sex.charAt(0).toUpperCase()}`;
}

type Who = { name: string; age: Age; sex: Sex; phone: string | null };

/** Returns age and sex, such as "33 years female". */
export const ageAndSex = ({ age, sex }: Pick<Who, 'age' | 'sex'>): string => `${ageLabel(age)} ${sexLabel(sex).toLowerCase()}`;

/** Describes a patient in one line, such as "Asha Pillai · 33 years female · 98470 12345". */
export const patientLine = (patient: Who): string =>
  [patient.name, ageAndSex(patient), patient.phone].filter(part => part !== null).join(' · ');
