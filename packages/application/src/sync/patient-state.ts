import { eventTypeSchemaVersion, upToDate } from '@orvane/contracts';
import { DomainError, isObject, type PatientDetails, type PatientIds, type PatientState, readLogged } from '@orvane/domain';

/** A patient is sent in the version of this type. */
const SENT_AS = 'PatientDetailsUpdated';

/** Held without what only a newer application knows of a patient, the next edit made here would erase that for all. */
export const isOfNewerVersion = ({ schemaVersion }: Readonly<Record<string, unknown>>): boolean =>
  typeof schemaVersion === 'number' && schemaVersion > eventTypeSchemaVersion(SENT_AS);

/** Reads a patient as the server sends one; null for any that can't be read whole, or is another than the one expected. */
export function parsePatientState(value: unknown, expected?: PatientIds): PatientState | null {
  if (!isObject(value) || isOfNewerVersion(value)) return null;
  const { id, labId, version, schemaVersion } = value;
  if (typeof id !== 'string' || typeof labId !== 'string') return null;
  if (typeof version !== 'number' || !Number.isInteger(version)) return null;
  if (expected && (id !== expected.id || labId !== expected.labId)) return null;
  const current = typeof schemaVersion === 'number' ? upToDate({ type: SENT_AS, schemaVersion, payload: value }).payload : value;
  const details = detailsIn(current);
  return details && { ...details, id, labId, version };
}

function detailsIn(value: unknown): PatientDetails | null {
  try {
    return readLogged(value);
  } catch (error) {
    if (error instanceof DomainError) return null;
    throw error;
  }
}
