// The patient record and its versions. New changes must follow today's rules. Changes from the server were checked when they were
// made, so only their structure is checked.
import { DomainError } from '../error.ts';
import { fitText } from '../fit-text.ts';
import { isObject } from '../record.ts';
import { LOGGED_TEXT_MAX } from '../text-limits.ts';
import { type Birth, readBirth, sameBirth } from './birth.ts';

export const SEXES = ['male', 'female', 'other'] as const;
export type Sex = (typeof SEXES)[number];

export interface PatientDetails {
  name: string;
  sex: Sex;
  birth: Birth;
  phone: string | null;
  address: string | null;
}

export interface PatientIds {
  id: string;
  labId: string;
}

export interface PatientState extends PatientDetails, PatientIds {
  /** The version of the patient's details: 1 after registration, and one more after each update. */
  version: number;
}

export interface PatientEvent {
  type: 'PatientRegistered' | 'PatientDetailsUpdated';
  payload: PatientDetails;
}

/** A patient event as received, before anything in it was checked. */
export interface LoosePatientEvent {
  type: string;
  payload: unknown;
}

export interface PatientChange {
  state: PatientState;
  event: PatientEvent;
}

function isSex(sex: unknown): sex is Sex {
  return SEXES.some(known => known === sex);
}

function textOrNull(details: Readonly<Record<string, unknown>>, field: keyof PatientDetails): string | null {
  const value = details[field];
  if (value === null || typeof value === 'string') return value;
  throw new DomainError('INVALID_PATIENT_DETAILS', `${field} must be a string or null`);
}

function recordOfDetails(details: unknown): Readonly<Record<string, unknown>> {
  if (!isObject(details)) throw new DomainError('INVALID_PATIENT_DETAILS', 'Patient details are required');
  return details;
}

/** Checks patient details, and throws if they aren't valid. Returns them with the name trimmed. */
export function normalise(details: unknown): PatientDetails {
  const given = recordOfDetails(details);
  const { name, sex } = given;
  if (typeof name !== 'string' || name.trim() === '') {
    throw new DomainError('INVALID_PATIENT_NAME', 'Patient name is required');
  }
  if (!isSex(sex)) throw new DomainError('INVALID_PATIENT_SEX', 'Patient sex is invalid');
  return withRest(name, sex, given);
}

/**
 * Reads patient details that the server stored, perhaps long ago. An error would stop all syncing, so blank names are accepted
 * and long texts are cut. Wrong data types, an unknown sex or an impossible date of birth still cause an error.
 */
export function readLogged(details: unknown): PatientDetails {
  const given = recordOfDetails(details);
  const { name, sex } = given;
  if (typeof name !== 'string') throw new DomainError('INVALID_PATIENT_DETAILS', 'Patient name must be text');
  if (!isSex(sex)) throw new DomainError('INVALID_PATIENT_DETAILS', 'Patient sex is invalid');
  const read = withRest(name, sex, given);
  return {
    ...read,
    name: fitText(read.name, LOGGED_TEXT_MAX),
    phone: read.phone && fitText(read.phone, LOGGED_TEXT_MAX),
    address: read.address && fitText(read.address, LOGGED_TEXT_MAX),
  };
}

function withRest(name: string, sex: Sex, given: Readonly<Record<string, unknown>>): PatientDetails {
  return {
    name: name.trim(),
    sex,
    birth: readBirth(given.birth),
    phone: textOrNull(given, 'phone'),
    address: textOrNull(given, 'address'),
  };
}

/**
 * Copies only a patient's details from a larger record. These fields are compared to find out whether another computer has
 * changed the patient.
 */
export const patientDetailsOf = ({ name, sex, birth, phone, address }: PatientDetails): PatientDetails => ({
  name,
  sex,
  birth,
  phone,
  address,
});

/** Whether all details are exactly equal. Details that look alike but differ in a space are different. */
export function samePatientDetails(a: PatientDetails, b: PatientDetails): boolean {
  const fields = Object.keys(patientDetailsOf(a)) as (keyof PatientDetails)[];
  return fields.every(field => (field === 'birth' ? sameBirth(a.birth, b.birth) : a[field] === b[field]));
}

export function registerPatient(ids: PatientIds, details: unknown): PatientChange {
  const event: PatientEvent = { type: 'PatientRegistered', payload: normalise(details) };
  return { state: applyPatientEvent(null, ids, event), event };
}

export function updatePatientDetails(state: PatientState, details: unknown): PatientChange {
  const event: PatientEvent = { type: 'PatientDetailsUpdated', payload: normalise(details) };
  return { state: applyPatientEvent(state, state, event), event };
}

/**
 * Applies a new event. Throws if the event's details aren't valid. For events from the server's log, use `replayPatientEvent`.
 * `state` is null if the patient isn't stored yet.
 */
export function applyPatientEvent(state: PatientState | null, ids: PatientIds, event: LoosePatientEvent): PatientState {
  return advance(state, ids, event.type, normalise(event.payload));
}

/**
 * Applies an event from the server's log. Today's rules don't apply to it, because the server accepted the event when it was
 * written.
 */
export function replayPatientEvent(state: PatientState | null, ids: PatientIds, event: LoosePatientEvent): PatientState {
  return advance(state, ids, event.type, readLogged(event.payload));
}

export function advance(state: PatientState | null, ids: PatientIds, type: string, details: PatientDetails): PatientState {
  if (!state) {
    if (type !== 'PatientRegistered') {
      throw new DomainError('INVALID_EVENT', 'Patient must be registered before it can be updated');
    }
    return { ...details, id: ids.id, labId: ids.labId, version: 1 };
  }
  if (type !== 'PatientDetailsUpdated') throw new DomainError('INVALID_EVENT', 'Patient is already registered');
  if (ids.id !== state.id || ids.labId !== state.labId) {
    throw new DomainError('ID_MISMATCH', 'Event ids do not match the existing patient');
  }
  return { ...details, id: state.id, labId: state.labId, version: state.version + 1 };
}
