import type { ListedPatient } from '@orvane/application';
import type { Bridge } from '@orvane/requests';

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
