// The date of birth is stored instead of the age, which changes. Sometimes only the year, or the year and month, is known.
import { DAY_MS, daysInMonth, parseDay, utcMs } from '../calendar/days.ts';
import { DomainError } from '../error.ts';
import { isObject } from '../record.ts';
import { type Age, monthsOrYears } from './age.ts';

export interface Birth {
  year: number;
  month: number | null;
  /** The day of the month. It can be known only if the month is known too. */
  day: number | null;
}

function isWholeWithin(value: unknown, least: number, most: number): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most;
}

/** Checks a date of birth, and returns it without any other fields. Throws if it is invalid. */
export function readBirth(raw: unknown): Birth {
  if (!isObject(raw)) throw new DomainError('INVALID_BIRTH', 'Birth is required');
  const { year, month = null, day = null } = raw;
  if (!isWholeWithin(year, 1800, 9999)) {
    throw new DomainError('INVALID_BIRTH', 'Birth year must be a whole year from 1800 to 9999');
  }
  if (month === null) {
    if (day !== null) throw new DomainError('INVALID_BIRTH', 'Birth day needs a birth month');
    return { year, month, day };
  }
  if (!isWholeWithin(month, 1, 12)) throw new DomainError('INVALID_BIRTH', 'Birth month must be 1 to 12');
  if (day === null) return { year, month, day };
  if (!isWholeWithin(day, 1, daysInMonth(year, month))) {
    throw new DomainError('INVALID_BIRTH', 'Birth day is not a day of that month');
  }
  return { year, month, day };
}

export function sameBirth(a: Birth, b: Birth): boolean {
  return a.year === b.year && a.month === b.month && a.day === b.day;
}

/** Calculates a date of birth from an age typed today. An age in years gives only the year of birth. */
export function birthFromAge(age: Age, today: string): Birth {
  const { year, month, day } = parseDay(today);
  switch (age.unit) {
    case 'years':
      return { year: year - age.value, month: null, day: null };
    case 'months': {
      const months = year * 12 + (month - 1) - age.value;
      return { year: Math.floor(months / 12), month: (months % 12) + 1, day: null };
    }
    case 'days': {
      const born = new Date(utcMs(year, month, day) - age.value * DAY_MS);
      return { year: born.getUTCFullYear(), month: born.getUTCMonth() + 1, day: born.getUTCDate() };
    }
  }
}

/**
 * Calculates the age on a given day: in days up to 29 days, then in months up to 11 months, then in years. A birth after that day
 * gives 0 days.
 */
export function ageOn(birth: Birth, day: string): Age {
  const on = parseDay(day);
  const unborn: Age = { value: 0, unit: 'days' };
  if (birth.month === null) return birth.year > on.year ? unborn : { value: on.year - birth.year, unit: 'years' };

  const months = (on.year - birth.year) * 12 + (on.month - birth.month);
  if (birth.day === null) return months < 0 ? unborn : monthsOrYears(months);

  const days = Math.round((utcMs(on.year, on.month, on.day) - utcMs(birth.year, birth.month, birth.day)) / DAY_MS);
  if (days < 0) return unborn;
  if (days < 30) return { value: days, unit: 'days' };
  // 30 days can pass without a full calendar month, as from 15 January to 14 February. The age is then 1 month.
  return monthsOrYears(Math.max(1, on.day < birth.day ? months - 1 : months));
}
