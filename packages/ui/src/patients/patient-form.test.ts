/*
 * Checks how the typed form becomes an entry to save, and how a stored patient becomes a form
 * again. Most cases start from one valid form, `ASHA`, and change only the fields in question. The
 * clock is faked for each test, because ages and the check for future dates depend on today.
 */
import type { AgeUnit } from '@orvane/domain';
import { INVALID_DATE } from '@orvane/ui-kit';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { listedPatient } from '../../page/made-up-lab.ts';
import {
  dayOfBirth,
  EMPTY_PATIENT_FORM,
  type PatientForm,
  setBirthDateAndAge,
  toExpected,
  toForm,
  validatePatientForm,
  ZERO_AGE_MESSAGE,
} from './patient-form.ts';

const TODAY = '2026-11-08';

beforeEach(() => {
  // Noon leaves hours on either side, so a moderate difference between time zones doesn't move the
  // date to another day.
  vi.useFakeTimers({ now: new Date(`${TODAY}T12:00:00`) });
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The spaces around the name are deliberate. They show that the saved name is trimmed.
 */
const ASHA: PatientForm = { ...EMPTY_PATIENT_FORM, name: ' Asha ', ageValue: '34' };
/**
 * Without `loaded`, no stored age is known, so the age limit applies in full.
 */
const check = (change: Partial<PatientForm>, loaded?: PatientForm) => validatePatientForm({ ...ASHA, ...change }, loaded);

const WHOLE_NUMBER = 'Enter the age as a whole number.';
const TOO_OLD = 'Age must be 150 years or less';

describe('the form for a patient’s details', () => {
  // The empty form has several mistakes, but the name is checked first. The long texts are one
  // character over their limits. `1e2` is refused although `Number` would read it as 100, and so
  // are digits of other scripts. The ages lie just above 150 years: that is 1800 months, or
  // 54787.5 days at 365.25 days a year.
  test.each<[Partial<PatientForm>, string]>([
    [EMPTY_PATIENT_FORM, 'Enter the patient’s name.'],
    [{ name: '  ' }, 'Enter the patient’s name.'],
    [{ name: 'x'.repeat(201) }, 'The name is longer than 200 characters. Shorten it.'],
    [{ phone: '9'.repeat(51) }, 'The phone is longer than 50 characters. Shorten it.'],
    [{ address: 'x'.repeat(501) }, 'The address is longer than 500 characters. Shorten it.'],
    [{ dob: INVALID_DATE, ageValue: '' }, 'Enter the date of birth as a whole date, or clear it and type the age.'],
    [{ dob: '2026-11-09' }, 'The date of birth is after today.'],
    ...['', '2.5', '-1', '1e2', ' 1 2 ', '३४'].map((ageValue): [Partial<PatientForm>, string] => [{ ageValue }, WHOLE_NUMBER]),
    [{ ageValue: '0' }, ZERO_AGE_MESSAGE],
    [{ ageValue: '00', ageUnit: 'months' }, ZERO_AGE_MESSAGE],
    [{ ageValue: '151' }, TOO_OLD],
    [{ ageValue: '1801', ageUnit: 'months' }, TOO_OLD],
    [{ ageValue: '54788', ageUnit: 'days' }, TOO_OLD],
  ])('with %o is refused: %s', (change, problem) => {
    expect(check(change)).toEqual({ problem });
  });

  // The limits themselves are still accepted, and 0 is accepted in days only.
  test.each<[string, AgeUnit]>([
    ['0', 'days'],
    ['150', 'years'],
    ['1800', 'months'],
    ['54787', 'days'],
  ])('accepts an age of %s %s', (ageValue, ageUnit) => {
    expect(check({ ageValue, ageUnit })).toMatchObject({
      problem: null,
      entry: { age: { value: Number(ageValue), unit: ageUnit } },
    });
  });

  test('sends trimmed text, null for an empty box, and a date of birth only if one was entered', () => {
    const entry = { name: 'Asha', sex: 'female', age: { value: 34, unit: 'years' }, phone: null, address: '1 Hill Road' };
    const typed = { ageValue: ' 34 ', phone: ' ', address: ' 1 Hill Road ' };
    // `toStrictEqual` also fails on a `birth` key that is present but `undefined`, so the key has
    // to be absent when no date was entered.
    expect(check(typed)).toStrictEqual({ problem: null, entry });
    const birth = { year: 1992, month: 3, day: 14 };
    expect(check({ ...typed, dob: '1992-03-14' })).toStrictEqual({ problem: null, entry: { ...entry, birth } });
    // These invisible characters mark the direction of text and can come along with a copied
    // number. They are removed, while the space inside the number stays.
    const copied = '\u206898470 12345\u2069';
    expect(check({ ...typed, phone: copied })).toMatchObject({ entry: { phone: '98470 12345' } });
  });

  test('saves a patient stored with an age above the limit, as long as that age is not changed', () => {
    const loaded = { ...ASHA, ageValue: '1900' };
    // The age is compared after trimming, so the extra space doesn't count as a change and the new
    // phone number can be saved.
    expect(check({ ageValue: '1900 ', phone: '1' }, loaded).problem).toBeNull();
    expect(check({ ageValue: '1901' }, loaded)).toEqual({ problem: TOO_OLD });
    // The number is the same but the unit differs, so the age counts as changed, and 1900 months
    // is above the limit of 1800.
    expect(check({ ageValue: '1900', ageUnit: 'months' }, loaded)).toEqual({ problem: TOO_OLD });
  });
});

// 7 November 2025 is one year and one day before today, so the age is 1 year. The last three dates
// leave the 34 years of `ASHA` as they are.
test.each([
  [TODAY, '0', 'days'],
  ['2026-09-24', '1', 'months'],
  ['2025-11-07', '1', 'years'],
  // A date in the future and a half-typed date don't change the age.
  ['2026-11-09', '34', 'years'],
  [INVALID_DATE, '34', 'years'],
  ['', '34', 'years'],
])('a date of birth "%s" sets the age to %s %s', (dob, ageValue, ageUnit) => {
  expect(setBirthDateAndAge(ASHA, dob)).toEqual({ ...ASHA, dob, ageValue, ageUnit });
});

test('the form is filled from a listed patient, and the same details are sent as the expected version', () => {
  // The year 5 shows that the text of the date box is padded to four digits.
  const birth = { year: 5, month: 1, day: 2 };
  const patient = listedPatient(1, 'Asha', { phone: null, birth, version: 7 });
  expect(toForm(patient)).toEqual({ ...ASHA, name: 'Asha', dob: '0005-01-02' });
  const details = { name: 'Asha', sex: 'female', birth, phone: null, address: null };
  expect(toExpected(patient)).toStrictEqual({ version: 7, details });
  // Without a known day there is no whole date to show, so the box stays empty.
  expect(dayOfBirth({ year: 2026, month: 3, day: null })).toBe('');
});
