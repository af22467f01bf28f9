import { isOneOfNames } from '../named.ts';
import { isPartOfPhone, phoneSearchDigits } from './phone.ts';
import { nameWords } from './search-form.ts';
import { removeTitles } from './spell-as-typed.ts';

type Named = { id: string; name: string };

/**
 * Converts a patient's name to the form in which it is compared with other patients' names. Titles, spaces, punctuation and letter
 * case are ignored, so that "Mrs. Deepa Nair" and "deepa  nair" are the same name.
 */
const nameToCompare = ({ name }: Pick<Named, 'name'>): string => nameWords(removeTitles(name)).join('').toLowerCase();

/** Whether two names only differ in titles, spaces, punctuation or letter case. */
export const haveSameName = (a: string, b: string): boolean => nameToCompare({ name: a }) === nameToCompare({ name: b });

/**
 * Returns the groups of patients who have the same name. A patient who is in the list several times, such as with two invoices,
 * counts once.
 */
export function groupNamesakes<Patient extends Named>(patients: readonly Patient[]): Patient[][] {
  const all = new Map(patients.map(patient => [patient.id, patient])).values();
  return [...Map.groupBy(all, nameToCompare).values()].filter(({ length }) => length > 1);
}

type Found = Named & { phone: string | null };

/** A phone number with this many digits is complete. Any further digits are a prefix, such as 0, or a second number. */
const COMPLETE_PHONE = 10;

const isCompletePhone = (typed: string): boolean => (phoneSearchDigits(typed) ?? '').length >= COMPLETE_PHONE;

/** Whether the typed text is a patient's whole phone number, and not only a part of it. */
export const isWholePhone = (typed: string, phone: string | null): boolean =>
  isOneOfNames(typed, [phone]) || (isCompletePhone(typed) && isPartOfPhone(typed, phone));

/**
 * Returns the other found patients whom a search text that found `patient` may mean. If the whole phone number was typed, only
 * patients with this number count.
 */
function findOthersMeant(typed: string, patient: Found, found: readonly Found[]): Found[] {
  const others = found.filter(({ id }) => id !== patient.id);
  if (!isOneOfNames(typed, [patient.phone]) || isCompletePhone(typed)) return others;
  return others.filter(({ phone }) => isOneOfNames(typed, [phone]));
}

/** Whether a search text that found `patient` may mean another found patient with the same name. */
export function mayMeanNamesake(typed: string, patient: Found, found: readonly Found[]): boolean {
  const name = nameToCompare(patient);
  return findOthersMeant(typed, patient, found).some(other => nameToCompare(other) === name);
}

/**
 * Whether typed digits that found `patient` may mean another found patient. Families often share a phone number, and a part of a
 * number can belong to several.
 */
export const mayMeanOtherWithDigits = (typed: string, patient: Found, found: readonly Found[]): boolean =>
  phoneSearchDigits(typed) !== null && findOthersMeant(typed, patient, found).length > 0;
