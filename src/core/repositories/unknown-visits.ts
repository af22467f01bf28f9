import type Database from 'better-sqlite3-multiple-ciphers';
import { readUuidV7Time } from '../uuid-v7.ts';
import { getLocalState, KNOWN_SINCE_KEY } from './local-state.ts';

/**
 * Whether the patient may have visited the lab before this computer had its records. If `afterDay` is given, only later visits count.
 * The id of a patient begins with the time of the registration.
 */
export function mayHaveUnknownVisits(db: Database, patientId: string, afterDay: string | null = null): boolean {
  const knownSince = getLocalState(db, KNOWN_SINCE_KEY);
  if (knownSince === null || (afterDay !== null && afterDay > knownSince)) return false;
  const registeredAt = readUuidV7Time(patientId);
  return registeredAt === null || registeredAt < Date.parse(knownSince);
}
