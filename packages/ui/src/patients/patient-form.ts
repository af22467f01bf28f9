// Checks a patient's typed details and converts them for saving. Used wherever a patient is registered or edited.
import type { ExpectedPatient, ListedPatient } from '@orvane/application';
import {
  AGE_LIMIT,
  AGE_LIMIT_MESSAGE,
  type AgeUnit,
  ageOn,
  type Birth,
  type CalendarDay,
  isoDay,
  PATIENT_MAX,
  type PatientState,
  parseDay,
  patientDetailsOf,
  removeDirectionSigns,
  type Sex,
} from '@orvane/domain';
import type { TypedPatient } from '@orvane/requests';
import { currentLabDay } from '../reading/lab-time-zone.ts';

export interface PatientForm {
  name: string;
  sex: Sex;
  ageValue: string;
  ageUnit: AgeUnit;
  /** The text of the date box: `YYYY-MM-DD`, empty without a date, or `INVALID_DATE` from `DateField`. */
  dob: string;
  phone: string;
  address: string;
}

export const EMPTY_PATIENT_FORM: PatientForm = {
  name: '',
  sex: 'female',
  ageValue: '',
  ageUnit: 'years',
  dob: '',
  phone: '',
  address: '',
};

export const ZERO_AGE_MESSAGE =
  'For a child under one month, enter the age in days. For a child under one year, enter it in months.';
export const PATIENT_CHANGED_MESSAGE =
  'This patient was changed on another computer. Your edit was not saved. Close this, click Edit on the patient to load the latest details, then enter your change again.';

export const samePatientForm = (a: PatientForm, b: PatientForm): boolean =>
  (Object.keys(EMPTY_PATIENT_FORM) as (keyof PatientForm)[]).every(field => a[field] === b[field]);

/** Converts the text of a date box to a date. Null if it isn't a whole date, for example while its year is still being typed. */
export const birthOfDay = (text: string): CalendarDay | null => (/^[1-9]\d{3}-\d{2}-\d{2}$/.test(text) ? parseDay(text) : null);

/** Converts a stored date of birth to the text of a date box. Empty if the day or month isn't known. */
export const dayOfBirth = ({ year, month, day }: Birth): string =>
  month === null || day === null ? '' : isoDay({ year, month, day });

type CheckedPatientForm = { problem: string } | { problem: null; entry: TypedPatient };

/**
 * Returns the first mistake in the form as a sentence, or the details to save. `loaded` is the form as it was before the edit.
 */
export function validatePatientForm(form: PatientForm, loaded?: PatientForm): CheckedPatientForm {
  const texts = { name: form.name.trim(), phone: removeDirectionSigns(form.phone).trim(), address: form.address.trim() };
  if (!texts.name) return { problem: 'Enter the patient’s name.' };
  const tooLong = (['name', 'phone', 'address'] as const).find(text => texts[text].length > PATIENT_MAX[text]);
  if (tooLong) return { problem: `The ${tooLong} is longer than ${PATIENT_MAX[tooLong]} characters. Shorten it.` };
  const birth = birthOfDay(form.dob);
  if (form.dob && !birth) {
    return { problem: 'Enter the date of birth as a whole date, or clear it and type the age.' };
  }
  if (birth && form.dob > currentLabDay()) return { problem: 'The date of birth is after today.' };
  const { ageUnit: unit } = form;
  const typedAge = form.ageValue.trim();
  if (!/^[0-9]+$/.test(typedAge)) return { problem: 'Enter the age as a whole number.' };
  const value = Number(typedAge);
  if (value === 0 && unit !== 'days') return { problem: ZERO_AGE_MESSAGE };
  // Accepts a stored age above the limit if the user hasn't changed the age. The other details can then be corrected.
  const isAsLoaded = loaded?.ageValue.trim() === typedAge && loaded.ageUnit === unit;
  if (value > AGE_LIMIT[unit] && !isAsLoaded) return { problem: AGE_LIMIT_MESSAGE };
  return {
    problem: null,
    entry: {
      name: texts.name,
      sex: form.sex,
      age: { value, unit },
      ...(birth && { birth }),
      phone: texts.phone || null,
      address: texts.address || null,
    },
  };
}

/** Returns the form with a new date of birth. If the date is complete and not in the future, the age is set too. */
export function setBirthDateAndAge(form: PatientForm, dob: string): PatientForm {
  const birth = birthOfDay(dob);
  const today = currentLabDay();
  if (!birth || dob > today) return { ...form, dob };
  const { value, unit } = ageOn(birth, today);
  return { ...form, dob, ageValue: String(value), ageUnit: unit };
}

export const toForm = ({ name, sex, age, birth, phone, address }: ListedPatient): PatientForm => ({
  name,
  sex,
  ageValue: String(age.value),
  ageUnit: age.unit,
  dob: dayOfBirth(birth),
  phone: phone ?? '',
  address: address ?? '',
});

/** The patient's version number and details as the user saw them. An edit is refused if the saved record has changed since. */
export const toExpected = (patient: PatientState): ExpectedPatient => ({
  version: patient.version,
  details: patientDetailsOf(patient),
});
