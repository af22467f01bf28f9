// Calendar days as `YYYY-MM-DD` texts. All arithmetic uses UTC midnights, so time zones and daylight saving can't affect it.

export const DAY_MS = 86_400_000;

export interface CalendarDay {
  year: number;
  /** The month, from 1 to 12. */
  month: number;
  day: number;
}

/** Splits a day such as "2026-11-08" into numbers, without checking its format. */
export function parseDay(day: string): CalendarDay {
  const [year, month, dayOfMonth] = day.split('-').map(Number) as [number, number, number];
  return { year, month, day: dayOfMonth };
}

export function isoDay({ year, month, day }: CalendarDay): string {
  return `${String(year).padStart(4, '0')}-${String(month).padStart(2, '0')}-${String(day).padStart(2, '0')}`;
}

/** The UTC midnight that begins a day, in milliseconds. Months count from 1. */
export function utcMs(year: number, month: number, day: number): number {
  return Date.UTC(year, month - 1, day);
}

export function daysInMonth(year: number, month: number): number {
  // Day 0 of the next month is the last day of this one.
  return new Date(utcMs(year, month + 1, 0)).getUTCDate();
}
