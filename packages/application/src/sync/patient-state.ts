import { DomainError, isObject, type PatientIds, type PatientState, readBirth, SEXES } from '@orvane/domain';

const isTextOrNull = (value: unknown): value is string | null => value === null || typeof value === 'string';

/** Reads a patient as the server sends one; null for any other shape, or for another patient than the one expected. */
export function parsePatientState(value: unknown, expected?: PatientIds): PatientState | null {
  if (!isObject(value)) return null;
  const { id, labId, version, name, phone, address } = value;
  const sex = SEXES.find(known => known === value.sex);
  if (typeof id !== 'string' || typeof labId !== 'string' || typeof name !== 'string' || !sex) return null;
  if (typeof version !== 'number' || !Number.isInteger(version)) return null;
  if (!isTextOrNull(phone) || !isTextOrNull(address)) return null;
  if (expected && (id !== expected.id || labId !== expected.labId)) return null;
  const birth = birthOf(value.birth);
  return birth && { id, labId, version, name, sex, birth, phone, address };
}

function birthOf(value: unknown): PatientState['birth'] | null {
  try {
    return readBirth(value);
  } catch (error) {
    if (error instanceof DomainError) return null;
    throw error;
  }
}
