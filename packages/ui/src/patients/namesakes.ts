import type { HeldPatient, PatientInvoiceLine } from '@orvane/application';
import { type Age, groupNamesakes, isWholePhone, mayMeanNamesake, mayMeanOtherWithDigits, type Sex } from '@orvane/domain';
import { joinWithDots } from '../words/join-with-dots.ts';
import { shortAgeAndSex } from './patient-text.ts';

/** A patient in a list, with what tells them apart from others with the same name. */
export type PatientInList = { id: string; name: string; sex: Sex; age: Age; phone: string | null };

/** Null if the patient isn't on this computer. */
export const patientInList = (patient: HeldPatient): PatientInList | null => (patient.held ? patient : null);

/** The patient of an invoice, or null if the patient isn't on this computer. */
export function listedPatientOf(line: PatientInvoiceLine): PatientInList | null {
  const { patientName: name, patientSex: sex, patientAge: age, patientPhone: phone } = line;
  return name === null || sex === null || age === null ? null : { id: line.patientInvoice.patientId, name, sex, age, phone };
}

type Found = Pick<PatientInList, 'id' | 'name' | 'phone'>;

/**
 * Says why Enter doesn't choose `patient`, the first one found: the typed text may mean several of the found patients. Null if it
 * can only mean this one.
 */
export function explainSeveralPatients(typed: string, patient: Found, found: readonly Found[]): string | null {
  const what = mayMeanNamesake(typed, patient, found)
    ? `are called “${patient.name}”`
    : mayMeanOtherWithDigits(typed, patient, found) && whatDigitsMatch(typed, found);
  return what ? `Several patients ${what}` : null;
}

/** Like `explainSeveralPatients`, but also tells the user how to choose one. */
export function severalPatientsText(typed: string, patient: Found, found: readonly Found[]): string | null {
  const several = explainSeveralPatients(typed, patient, found);
  return several && `${several}. Press ↑ or ↓ to choose one.`;
}

/**
 * Says how the typed digits fit several patients. They may be the phone number of all, or only a part of different phone numbers
 * or of an invoice's number.
 */
function whatDigitsMatch(typed: string, found: readonly Found[]): string {
  const users = new Set(found.filter(({ phone }) => isWholePhone(typed, phone)).map(({ id }) => id));
  return users.size > 1 ? 'use this phone' : `match “${typed.trim()}”`;
}

/** What tells a patient apart from others with the same name. `phone` is null if age and sex are enough. */
export type Difference = { ageAndSex: string; phone: string | null };

/** The whole difference in one text, such as "34 F · 98470 12345". Empty if no other patient in the list has the name. */
export const differenceText = (difference: Difference | undefined): string =>
  joinWithDots(difference?.ageAndSex, difference?.phone);

/**
 * Finds the patients who share their name with another one in the list. Returns what to show beside their names, by the patient's
 * id. In `patients`, null stands for a patient who isn't on this computer.
 */
export function findDifferences(patients: readonly (PatientInList | null)[]): ReadonlyMap<string, Difference> {
  const differences = new Map<string, Difference>();
  for (const group of groupNamesakes(patients.filter(patient => patient !== null))) {
    for (const [ageAndSex, alike] of Map.groupBy(group, shortAgeAndSex)) {
      for (const { id, phone } of alike)
        differences.set(id, { ageAndSex, phone: alike.length > 1 ? (phone ?? 'No phone') : null });
    }
  }
  return differences;
}
