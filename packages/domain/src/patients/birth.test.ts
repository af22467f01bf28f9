import * as fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { DAY_MS } from '../calendar/days.ts';
import { type AgeUnit, createAge, readAge } from './age.ts';
import { ageOn, birthFromAge, readBirth } from './birth.ts';

const whole = (day: string) => {
  const [year, month, date] = day.split('-').map(Number);
  return readBirth({ year, month, day: date });
};

describe('ages', () => {
  test.each([
    [5, 'weeks', 'Age unit must be years, months or days'],
    ['5', 'weeks', 'Age unit must be years, months or days'],
    ['5', 'years', 'Age must be a number'],
    [2.5, 'years', 'Age must be a non-negative whole number'],
    [-1, 'days', 'Age must be a non-negative whole number'],
    [Number.NaN, 'days', 'Age must be a non-negative whole number'],
  ])('the age %s %s is refused', (value, unit, message) => {
    expect(() => readAge(value, unit)).toThrow(expect.objectContaining({ code: 'INVALID_AGE', message }));
  });

  test.each<[AgeUnit, number]>([
    ['years', 150],
    ['months', 1800],
    ['days', 54_787],
  ])('an age typed in %s may be at most %i', (unit, most) => {
    expect(createAge(most, unit)).toEqual({ value: most, unit });
    expect(() => createAge(most + 1, unit)).toThrow('Age must be 150 years or less');
  });

  test('an age of 0 can be typed only in days', () => {
    expect(createAge(0, 'days')).toEqual({ value: 0, unit: 'days' });
    for (const unit of ['months', 'years']) expect(() => createAge(0, unit)).toThrow('use days for a child under one month');
  });
});

describe('births', () => {
  test.each([
    [null, 'Birth is required'],
    [{ year: 1799 }, 'Birth year must be a whole year from 1800 to 9999'],
    [{ year: '2000' }, 'Birth year must be a whole year from 1800 to 9999'],
    [{ year: 2000, month: null, day: 5 }, 'Birth day needs a birth month'],
    [{ year: 2000, month: 13 }, 'Birth month must be 1 to 12'],
    [{ year: 2023, month: 2, day: 29 }, 'Birth day is not a day of that month'],
    [{ year: 1900, month: 2, day: 29 }, 'Birth day is not a day of that month'],
  ])('%j is refused', (raw, message) => {
    expect(() => readBirth(raw)).toThrow(expect.objectContaining({ code: 'INVALID_BIRTH', message }));
  });

  test('keeps only the year, month and day, and sets unknown parts to null', () => {
    expect(readBirth({ year: 2024, month: 2, day: 29, hour: 4 })).toEqual({ year: 2024, month: 2, day: 29 });
    expect(readBirth({ year: 2024 })).toEqual({ year: 2024, month: null, day: null });
  });

  test.each([
    [40, 'years', '2025-07-01', { year: 1985, month: null, day: null }],
    [5, 'months', '2025-03-10', { year: 2024, month: 10, day: null }],
    [1, 'months', '2025-01-15', { year: 2024, month: 12, day: null }],
    [3, 'days', '2025-03-01', { year: 2025, month: 2, day: 26 }],
  ] as const)('an age of %i %s on %s gives the right birth', (value, unit, today, birth) => {
    expect(birthFromAge({ value, unit }, today)).toEqual(birth);
  });

  test.each([
    ['2025-01-31', '2025-03-01', 29, 'days'],
    ['2025-01-31', '2025-03-02', 1, 'months'],
    ['2025-01-15', '2025-02-14', 1, 'months'],
    ['2024-02-29', '2025-02-28', 11, 'months'],
    ['2024-03-10', '2025-03-09', 11, 'months'],
    ['2024-03-10', '2025-03-10', 1, 'years'],
    ['2025-03-11', '2025-03-10', 0, 'days'],
  ])('born %s, on %s: %i %s', (born, day, value, unit) => {
    expect(ageOn(whole(born), day)).toEqual({ value, unit });
  });

  test.each([
    [{ year: 2025 }, 0, 'years'],
    [{ year: 2026 }, 0, 'days'],
    [{ year: 2025, month: 3 }, 0, 'months'],
    [{ year: 2025, month: 4 }, 0, 'days'],
    [{ year: 2024, month: 4 }, 11, 'months'],
    [{ year: 2024, month: 3 }, 1, 'years'],
  ])('a birth known as %j, on 10 March 2025: %i %s', (born, value, unit) => {
    expect(ageOn(readBirth(born), '2025-03-10')).toEqual({ value, unit });
  });

  const days = fc
    .integer({ min: 0, max: 100_000 })
    .map(after => new Date(Date.UTC(1900, 0, 1) + after * DAY_MS).toISOString().slice(0, 10));

  test('an age typed today is shown unchanged today', async () => {
    const ages = fc.oneof(
      fc.record({ value: fc.integer({ min: 1, max: 90 }), unit: fc.constant('years' as const) }),
      fc.record({ value: fc.integer({ min: 1, max: 11 }), unit: fc.constant('months' as const) }),
      fc.record({ value: fc.integer({ min: 0, max: 29 }), unit: fc.constant('days' as const) }),
    );
    await fc.assert(
      fc.property(ages, days, (age, today) => {
        expect(ageOn(birthFromAge(age, today), today)).toEqual(age);
      }),
    );
  });

  test('an age never decreases from one day to the next', async () => {
    const inDays = { days: 1, months: 30.4, years: 365 };
    await fc.assert(
      fc.property(days, fc.integer({ min: 0, max: 2000 }), (born, after) => {
        const [today, tomorrow] = [after, after + 1].map(passed => {
          const age = ageOn(whole(born), new Date(Date.parse(born) + passed * DAY_MS).toISOString().slice(0, 10));
          return age.value * inDays[age.unit];
        }) as [number, number];
        expect(tomorrow).toBeGreaterThanOrEqual(today);
      }),
    );
  });
});
