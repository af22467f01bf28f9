import { eventTypeSchemaVersion, upToDate } from '@orvane/contracts';
import { DomainError, isObject, type PatientDetails, type PatientIds, type PatientState, readLogged } from '@orvane/domain';

const SENT_AS = 'PatientDetailsUpdated';

/**
 * Reads a patient as the server sends one; null for any other shape, or for another patient than the one expected. One of a newer
 * version is null too: held without what only that version knows, the next edit made here would erase it for all.
 */
export function parsePatientState(value: unknown, expected?: PatientIds): PatientState | null {
  if (!isObject(value)) return null;
  const { id, labId, version, schemaVersion } = value;
  if (typeof id !== 'string' || typeof labId !== 'string') return null;
  if (typeof version !== 'number' || !Number.isInteger(version)) return null;
  if (expected && (id !== expected.id || labId !== expected.labId)) return null;
  const today = eventTypeSchemaVersion(SENT_AS);
  const sent = upToDate({
    type: SENT_AS,
    schemaVersion: typeof schemaVersion === 'number' ? schemaVersion : today,
    payload: value,
  });
  const details = sent.schemaVersion === today ? detailsIn(sent.payload) : null;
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
