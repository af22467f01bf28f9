import { eventTypeSchemaVersion, upgradeEntryIfPossible } from '@orvane/contracts';
import { DomainError, isObject, type PatientDetails, type PatientIds, type PatientState, readLogged } from '@orvane/domain';

/** The server sends patients in the format of this event type. */
const SENT_AS = 'PatientDetailsUpdated';

/**
 * Whether the patient's data comes from a newer version of the application. This version must not store such data: it would lose
 * fields that it doesn't know. The next edit would then erase them on all computers.
 */
export const isPatientFromNewerApp = ({ schemaVersion }: Readonly<Record<string, unknown>>): boolean =>
  typeof schemaVersion === 'number' && schemaVersion > eventTypeSchemaVersion(SENT_AS);

/**
 * Reads a patient's data from a response of the server. Returns null if the data is incomplete, belongs to another patient, or
 * comes from a newer version of the application.
 */
export function parsePatientState(value: unknown, expected?: PatientIds): PatientState | null {
  if (!isObject(value) || isPatientFromNewerApp(value)) return null;
  const { id, labId, version, schemaVersion } = value;
  if (typeof id !== 'string' || typeof labId !== 'string') return null;
  if (typeof version !== 'number' || !Number.isInteger(version)) return null;
  if (expected && (id !== expected.id || labId !== expected.labId)) return null;
  const current =
    typeof schemaVersion === 'number' ? upgradeEntryIfPossible({ type: SENT_AS, schemaVersion, payload: value }).payload : value;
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
