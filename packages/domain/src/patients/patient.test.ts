import { describe, expect, test } from 'vitest';
import { detailsFromEntry, pickedBirth } from './entry.ts';
import {
  applyPatientEvent,
  normalise,
  type PatientDetails,
  readLogged,
  registerPatient,
  replayPatientEvent,
  samePatientDetails,
  updatePatientDetails,
} from './patient.ts';

const today = '2025-03-10';
const yearOnly = (year: number) => ({ year, month: null, day: null });
const details: PatientDetails = { name: 'Asha Rao', sex: 'female', birth: yearOnly(1985), phone: null, address: null };
const entry = { name: 'Asha Rao', sex: 'female', phone: null, address: null };
const refusal = (code: string, message: string) => expect.objectContaining({ code, message });

describe('details of a command', () => {
  test('trims the name, and keeps phone and address exactly as typed', () => {
    const given = { ...details, name: '  Asha Rao ', phone: ' 98765 ', address: '\n', extra: 1 };
    expect(normalise(given)).toEqual({ ...details, phone: ' 98765 ', address: '\n' });
  });

  test.each([
    [null, 'INVALID_PATIENT_DETAILS', 'Patient details are required'],
    [{ ...details, name: ' ', sex: 'x' }, 'INVALID_PATIENT_NAME', 'Patient name is required'],
    [{ ...details, sex: 'x', birth: null }, 'INVALID_PATIENT_SEX', 'Patient sex is invalid'],
    [{ ...details, birth: null, phone: 5 }, 'INVALID_BIRTH', 'Birth is required'],
    [{ ...details, phone: undefined }, 'INVALID_PATIENT_DETAILS', 'phone must be a string or null'],
    [{ ...details, address: 5 }, 'INVALID_PATIENT_DETAILS', 'address must be a string or null'],
  ])('%j is refused', (given, code, message) => {
    expect(() => normalise(given)).toThrow(refusal(code, message));
  });

  test('an entry of the server log may have a blank name, but its name must be text', () => {
    expect(readLogged({ ...details, name: ' ' }).name).toBe('');
    expect(() => readLogged({ ...details, name: 5 })).toThrow(refusal('INVALID_PATIENT_DETAILS', 'Patient name must be text'));
    expect(() => readLogged({ ...details, sex: 'x' })).toThrow(refusal('INVALID_PATIENT_DETAILS', 'Patient sex is invalid'));
  });

  test('very long texts in the server log are cut, and reading them again changes nothing', () => {
    const long = '😀'.repeat(5001);
    const read = readLogged({ ...details, name: long, phone: long, address: long });
    const cut = `${'😀'.repeat(4999)}…`;
    expect(read).toEqual({ ...details, name: cut, phone: cut, address: cut });
    expect(readLogged(read)).toEqual(read);
  });

  test('details that differ in a single space are different', () => {
    expect(samePatientDetails(details, { ...details, birth: yearOnly(1985) })).toBe(true);
    expect(samePatientDetails(details, { ...details, name: 'Asha Rao ' })).toBe(false);
    expect(samePatientDetails(details, { ...details, birth: { year: 1985, month: 1, day: null } })).toBe(false);
  });
});

describe('details typed at the front desk', () => {
  const born = { year: 1990, month: 5, day: 2 };

  test.each([
    ['an unchanged age keeps the stored date of birth', 34, 'years', born, born],
    ['a changed age is stored as a year of birth', 35, 'years', born, yearOnly(1990)],
    ['an age typed in another unit counts as changed', 408, 'months', born, { year: 1991, month: 3, day: null }],
    ['an unchanged age is kept though it is over the limit', 160, 'years', yearOnly(1865), yearOnly(1865)],
    ['a new patient gets the birth that follows from the age', 3, 'days', undefined, { year: 2025, month: 3, day: 7 }],
  ])('%s', (_, value, unit, keep, birth) => {
    expect(detailsFromEntry({ ...entry, age: { value, unit } }, today, keep)).toEqual({ ...details, birth });
  });

  test.each([
    [{ ...entry }, undefined, 'INVALID_AGE', 'Age is required'],
    [undefined, undefined, 'INVALID_AGE', 'Age is required'],
    [{ ...entry, name: '', age: { value: 161, unit: 'years' } }, yearOnly(1865), 'INVALID_AGE', 'Age must be 150 years or less'],
    [
      { ...entry, age: { value: 0, unit: 'years' } },
      yearOnly(2025),
      'INVALID_AGE',
      'Age must be at least 1; use days for a child under one month',
    ],
    [{ ...entry, birth: null, age: { value: 3, unit: 'years' } }, born, 'INVALID_BIRTH', 'Birth is required'],
  ])('%j with the stored birth %j is refused', (given, keep, code, message) => {
    expect(() => detailsFromEntry(given, today, keep)).toThrow(refusal(code, message));
  });

  test('when a date of birth is chosen, the typed age is ignored', () => {
    expect(detailsFromEntry({ ...entry, birth: born, age: 'old' }, today).birth).toEqual(born);
  });

  test.each([
    [yearOnly(1990), 'INVALID_BIRTH', 'A date of birth needs the day, month and year'],
    [{ year: 1990, month: 5, day: null }, 'INVALID_BIRTH', 'A date of birth needs the day, month and year'],
    [{ year: 2025, month: 3, day: 11 }, 'INVALID_BIRTH', 'The date of birth is after today'],
    [{ year: 1874, month: 3, day: 10 }, 'INVALID_AGE', 'Age must be 150 years or less'],
  ])('the chosen birth %j is accepted only if it is already stored', (birth, code, message) => {
    expect(() => pickedBirth(birth, today)).toThrow(refusal(code, message));
    expect(pickedBirth(birth, today, birth)).toEqual(birth);
  });

  test('the date of birth may be today, and at most a day less than 151 years ago', () => {
    for (const birth of [
      { year: 2025, month: 3, day: 10 },
      { year: 1874, month: 3, day: 11 },
    ]) {
      expect(pickedBirth(birth, today)).toEqual(birth);
    }
  });
});

describe('versions', () => {
  const ids = { id: 'p1', labId: 'l1' };

  test('registration makes version 1 and each update one more', () => {
    const first = registerPatient(ids, details);
    expect(first).toEqual({ state: { ...details, ...ids, version: 1 }, event: { type: 'PatientRegistered', payload: details } });
    const moved = { ...details, address: 'Pune' };
    expect(updatePatientDetails({ ...first.state, version: 4 }, moved)).toEqual({
      state: { ...moved, ...ids, version: 5 },
      event: { type: 'PatientDetailsUpdated', payload: moved },
    });
  });

  test('an event out of order is refused, but invalid details are reported first', () => {
    const held = registerPatient(ids, details).state;
    const update = { type: 'PatientDetailsUpdated', payload: details };
    expect(() => replayPatientEvent(null, ids, update)).toThrow(
      refusal('INVALID_EVENT', 'Patient must be registered before it can be updated'),
    );
    expect(() => replayPatientEvent(held, ids, { ...update, type: 'PatientRegistered' })).toThrow(
      refusal('INVALID_EVENT', 'Patient is already registered'),
    );
    expect(() => replayPatientEvent(held, { ...ids, labId: 'l2' }, update)).toThrow(
      refusal('ID_MISMATCH', 'Event ids do not match the existing patient'),
    );
    expect(() => applyPatientEvent(null, ids, { ...update, payload: { ...details, name: '' } })).toThrow(
      'Patient name is required',
    );
  });

  test('a patient logged without a name can be read again from the log, but not registered', () => {
    const event = { type: 'PatientRegistered', payload: { ...details, name: ' ' } };
    expect(replayPatientEvent(null, ids, event)).toMatchObject({ name: '', version: 1 });
    expect(() => applyPatientEvent(null, ids, event)).toThrow('Patient name is required');
  });
});
