// An age as people say it: a whole number of years, months or days.
import { DomainError } from '../error.ts';

export const UNITS = ['years', 'months', 'days'] as const;
export type AgeUnit = (typeof UNITS)[number];

export interface Age {
  value: number;
  unit: AgeUnit;
}

/** The highest age that can be entered: 150 years, or the same age in months or days. Ages stored earlier may be higher. */
export const AGE_LIMIT: Readonly<Record<AgeUnit, number>> = { years: 150, months: 1800, days: 54_787 };
export const AGE_LIMIT_MESSAGE = 'Age must be 150 years or less';

function isUnit(unit: unknown): unit is AgeUnit {
  return UNITS.some(known => known === unit);
}

/** Checks that an age is a whole number with a valid unit. It doesn't check whether anyone can be that old. */
export function readAge(value: unknown, unit: unknown): Age {
  if (!isUnit(unit)) throw new DomainError('INVALID_AGE', 'Age unit must be years, months or days');
  if (typeof value !== 'number') throw new DomainError('INVALID_AGE', 'Age must be a number');
  if (!Number.isInteger(value) || value < 0) throw new DomainError('INVALID_AGE', 'Age must be a non-negative whole number');
  return { value, unit };
}

/** Throws if an age of 0 isn't given in days. A newborn's age is entered in days, so that 0 never means "less than a year". */
export function zeroOnlyInDays(age: Age): Age {
  if (age.value === 0 && age.unit !== 'days') {
    throw new DomainError('INVALID_AGE', 'Age must be at least 1; use days for a child under one month');
  }
  return age;
}

export function checkAgeLimit(age: Age): Age {
  if (age.value > AGE_LIMIT[age.unit]) throw new DomainError('INVALID_AGE', AGE_LIMIT_MESSAGE);
  return age;
}

/** Checks an age that a user has just typed. It is stricter than `readAge`, which also reads ages stored earlier. */
export function createAge(value: unknown, unit: unknown): Age {
  return checkAgeLimit(zeroOnlyInDays(readAge(value, unit)));
}

export function monthsOrYears(months: number): Age {
  return months < 12 ? { value: months, unit: 'months' } : { value: Math.floor(months / 12), unit: 'years' };
}
