import { isOneOfNames } from '../named.ts';
import { nameWords } from './search-form.ts';

const TITLES: ReadonlySet<string> = new Set(['mr', 'mrs', 'ms', 'miss', 'master', 'smt', 'shri', 'dr', 'prof']);

type Named = { id: string; name: string };

/**
 * Converts a patient's name to the form in which it is compared with other patients' names. Titles, spaces, punctuation and letter
 * case are ignored, so that "Mrs. Deepa Nair" and "deepa  nair" are the same name.
 */
function nameToCompare({ name }: Named): string {
  const words = nameWords(name).map(word => word.toLowerCase());
  const start = words.findIndex(word => !TITLES.has(word));
  return words.slice(Math.max(start, 0)).join('');
}

/**
 * Returns the groups of patients who have the same name. A patient who is in the list several times, such as with two invoices,
 * counts once.
 */
export function groupNamesakes<Patient extends Named>(patients: readonly Patient[]): Patient[][] {
  const all = new Map(patients.map(patient => [patient.id, patient])).values();
  return [...Map.groupBy(all, nameToCompare).values()].filter(({ length }) => length > 1);
}

type Found = Named & { phone: string | null };

/**
 * Whether a search text that found `patient` may mean another found patient with the same name. If the whole phone number was
 * typed, only patients with this number count.
 */
export function mayMeanNamesake(typed: string, patient: Found, found: readonly Found[]): boolean {
  const isPhone = isOneOfNames(typed, [patient.phone]);
  const name = nameToCompare(patient);
  const others = found.filter(({ id, phone }) => id !== patient.id && (!isPhone || isOneOfNames(typed, [phone])));
  return others.some(other => nameToCompare(other) === name);
}
