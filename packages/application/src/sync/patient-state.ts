import { DomainError, isObject, type PatientDetails, type PatientIds, type PatientState, readLogged } from '@orvane/domain';

/** Reads a patient as the server sends one; null for any other shape, or for another patient than the one expected. */
export function parsePatientState(value: unknown, expected?: PatientIds): PatientState | null {
  if (!isObject(value)) return null;
  const { id, labId, version } = value;
  if (typeof id !== 'string' || typeof labId !== 'string') return null;
  if (typeof version !== 'number' || !Number.isInteger(version)) return null;
  if (expected && (id !== expected.id || labId !== expected.labId)) return null;
  const details = detailsIn(value);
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
