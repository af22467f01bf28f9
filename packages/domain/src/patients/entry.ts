// What the counter types for a patient, turned into the details to store.
import { isoDay } from '../calendar/days.ts';
import { DomainError } from '../error.ts';
import { isObject } from '../record.ts';
import { createAge, readAge, withinAgeLimit, zeroOnlyInDays } from './age.ts';
import { ageOn, type Birth, birthFromAge, readBirth, sameBirth } from './birth.ts';
import { normalise, type PatientDetails } from './patient.ts';

/** A date of birth picked on the form. `keep` is the stored birth of the patient being edited, which passes unchanged. */
export function pickedBirth(raw: unknown, today: string, keep?: Birth): Birth {
  const birth = readBirth(raw);
  if (keep && sameBirth(birth, keep)) return birth;
  const { year, month, day } = birth;
  if (month === null || day === null) {
    throw new DomainError('INVALID_BIRTH', 'A date of birth needs the day, month and year');
  }
  if (isoDay({ year, month, day }) > today) throw new DomainError('INVALID_BIRTH', 'The date of birth is after today');
  withinAgeLimit(ageOn(birth, today));
  return birth;
}

/** The birth behind a typed age. An age left as it was keeps the stored birth, which may be finer than the age. */
function birthOfTypedAge(typed: unknown, today: string, keep?: Birth): Birth {
  if (!isObject(typed)) throw new DomainError('INVALID_AGE', 'Age is required');
  const age = readAge(typed.value, typed.unit);
  if (keep) {
    const stored = ageOn(keep, today);
    if (stored.value === age.value && stored.unit === age.unit) {
      zeroOnlyInDays(age);
      return keep;
    }
  }
  return birthFromAge(createAge(age.value, age.unit), today);
}

export function detailsFromEntry(entry: unknown, today: string, keep?: Birth): PatientDetails {
  const given = isObject(entry) ? entry : {};
  // A birth of null was sent, so it is judged as a birth; only a missing one lets the age speak.
  const birth = given.birth === undefined ? birthOfTypedAge(given.age, today, keep) : pickedBirth(given.birth, today, keep);
  return normalise({ ...given, birth });
}
