import type { ListedPatient } from '@orvane/application';
import { isOneOfNames, isPartOfName } from '@orvane/domain';
import type { Bridge, TypedPatient } from '@orvane/requests';
import { ageLabel } from './patient-text.ts';

/** The highest number of patients that one search may return. */
const SEARCH_LIMIT = 500;

export type KnownPatient = Pick<ListedPatient, 'id' | 'name' | 'phone'>;

/**
 * Reads a patient again. Patients can only be searched by phone or name. Either may have changed, or match too many patients, so
 * both are tried.
 */
export async function readPatientAgain(
  api: Pick<Bridge, 'listPatients'>,
  { id, name, phone }: KnownPatient,
): Promise<ListedPatient | null> {
  for (const search of [phone, name]) {
    if (!search) continue;
    const found = (await api.listPatients({ search, limit: SEARCH_LIMIT })).find(patient => patient.id === id);
    if (found) return found;
  }
  return null;
}

/**
 * Finds a patient with exactly the typed details whom an earlier search for `query` would have found. That search found nobody, so
 * somebody has registered this patient since, for example at another counter. Without a phone number, it could be another person
 * with the same name.
 */
export async function findPatientRegisteredSince(
  api: Pick<Bridge, 'listPatients'>,
  query: string,
  { name, phone, sex, age, address }: TypedPatient,
): Promise<ListedPatient | null> {
  if (!phone || !(isPartOfName(query, [name]) || isOneOfNames(query, [phone]))) return null;
  const found = await api.listPatients({ search: phone, limit: SEARCH_LIMIT });
  const isSame = (patient: ListedPatient) =>
    isOneOfNames(name, [patient.name]) &&
    isOneOfNames(phone, [patient.phone]) &&
    patient.sex === sex &&
    ageLabel(patient.age) === ageLabel(age) &&
    (address === null || address === patient.address);
  return found.find(isSame) ?? null;
}
