// Days are strings "YYYY-MM-DD", or empty for no day. They can be compared as strings, and no time zone shifts them.

export type StepUnit = 'day' | 'month';

/** The default `max` of date inputs. Without it, the browser accepts years with six digits. */
export const LAST_DAY = '9999-12-31';

/** A date input reports a value after each key. A year below 1000 means that the user is still typing the year. */
export const FIRST_WHOLE_YEAR = '1000';

/**
 * The `lang` attribute that makes date inputs show dates in the order day, month, year. Every date input needs it, because the
 * page's own `lang` has no effect. The browser reads `lang` when React creates the input, before the input is added to the page.
 */
export const DATE_LANGUAGE = 'en-IN';

/**
 * What date fields report for an incomplete date, and for one that doesn't exist, such as 31 November. Forms must refuse it.
 */
export const INVALID_DATE = '?';

export function clampDay(day: string, min: string | undefined, max: string | undefined): string {
  if (max && day > max) return max;
  if (min && day < min) return min;
  return day;
}

/** Completes a year that was typed with two digits: the browser reads "25" as the year 0025, and this returns 2025. */
export const completeYear = (day: string): string => day.replace(/^00(?=[1-9]\d-)/, '20');

/**
 * Moves a day one day or month back (−1) or forward (1). If the new month has no such date, its last day is returned: 31 January
 * becomes 28 February.
 */
export function stepDay(day: string, unit: StepUnit, step: -1 | 1): string {
  const [year = 0, month = 0, date = 0] = day.split('-').map(Number);
  if (unit === 'day') return dayText(new Date(Date.UTC(year, month - 1, date + step)));
  const lastOfMonth = new Date(Date.UTC(year, month + step, 0));
  lastOfMonth.setUTCDate(Math.min(date, lastOfMonth.getUTCDate()));
  return dayText(lastOfMonth);
}

const dayText = (date: Date) => date.toISOString().slice(0, 10);

const WEEKDAY = new Intl.DateTimeFormat('en-GB', { weekday: 'short', timeZone: 'UTC' });
const MONTH = new Intl.DateTimeFormat('en-GB', { month: 'short', timeZone: 'UTC' });

/** Formats a day without its year: "Thu 12 Nov". */
export function formatWeekdayDayAndMonth(day: string): string {
  if (day === '') return 'Pick a day';
  const date = new Date(`${day}T00:00:00Z`);
  return `${WEEKDAY.format(date)} ${date.getUTCDate()} ${MONTH.format(date)}`;
}
