import type { ListedPatient } from '@orvane/application';
import type { Bridge } from '@orvane/requests';

/** The most that a search may give. */
const SEARCH_LIMIT = 500;

export type KnownPatient = Pick<ListedPatient, 'id' | 'name' | 'phone'>;

/** Reads a patient anew. Lists are searched by phone or name only, and one of them may have changed or stand for too many people. */
export async function findAgain(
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
