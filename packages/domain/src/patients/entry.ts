// Converts what users type for a patient at the front desk into the details to store.
import { isoDay } from '../calendar/days.ts';
import { DomainError } from '../error.ts';
import { isObject } from '../record.ts';
import { checkAgeLimit, createAge, readAge, zeroOnlyInDays } from './age.ts';
import { ageOn, type Birth, birthFromAge, readBirth, sameBirth } from './birth.ts';
import { normalise, type PatientDetails } from './patient.ts';

/** Checks a chosen date of birth. The stored date (`keep`) is always accepted, even if it is incomplete. */
export function pickedBirth(raw: unknown, today: string, keep?: Birth): Birth {
  const birth = readBirth(raw);
  if (keep && sameBirth(birth, keep)) return birth;
  const { year, month, day } = birth;
  if (month === null || day === null) {
    throw new DomainError('INVALID_BIRTH', 'A date of birth needs the day, month and year');
  }
  if (isoDay({ year, month, day }) > today) throw new DomainError('INVALID_BIRTH', 'The date of birth is after today');
  checkAgeLimit(ageOn(birth, today));
  return birth;
}

/**
 * Returns the date of birth for a typed age. If the age wasn't changed, the stored date is kept, because it may be more exact.
 */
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
  // If `birth` is undefined, the user typed an age. Any other value must be a valid date, so null is refused.
  const birth = given.birth === undefined ? birthOfTypedAge(given.age, today, keep) : pickedBirth(given.birth, today, keep);
  return normalise({ ...given, birth });
}
