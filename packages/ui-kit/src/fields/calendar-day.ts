// Days are texts "YYYY-MM-DD", or empty for none: they compare as the calendar does, and no time zone shifts them.

export type StepUnit = 'day' | 'month';

/** The last day that four digits of a year can write. */
export const LAST_DAY = '9999-12-31';

/** A year before it is one still being typed. */
export const FIRST_WHOLE_YEAR = '1000';

/**
 * Puts the day before the month in date boxes. Each box needs it as its own `lang`: it follows the page's only when it is made
 * on the page, and ours are made before they come there.
 */
export const DATE_LANGUAGE = 'en-IN';

export function clampDay(day: string, min: string | undefined, max: string | undefined): string {
  if (max && day > max) return max;
  if (min && day < min) return min;
  return day;
}

/** What someone typed into a date box before leaving it: a year of two digits is one of this century, any other short one makes no day. */
export function typedDay(text: string): string {
  const day = text.replace(/^00(?=[1-9]\d-)/, '20');
  return day < FIRST_WHOLE_YEAR ? '' : day;
}

/** The day one unit earlier (−1) or later (1); a shorter month gives its last day. */
export function stepDay(day: string, unit: StepUnit, step: -1 | 1): string {
  const [year = 0, month = 0, date = 0] = day.split('-').map(Number);
  if (unit === 'day') return dayText(new Date(Date.UTC(year, month - 1, date + step)));
  const lastOfMonth = new Date(Date.UTC(year, month + step, 0));
  lastOfMonth.setUTCDate(Math.min(date, lastOfMonth.getUTCDate()));
  return dayText(lastOfMonth);
}

const dayText = (date: Date) => date.toISOString().slice(0, 10);

/** Today on this computer's own calendar. */
export function localToday(): string {
  const now = new Date();
  const twoDigits = (part: number) => String(part).padStart(2, '0');
  return `${now.getFullYear()}-${twoDigits(now.getMonth() + 1)}-${twoDigits(now.getDate())}`;
}

const WEEKDAY = new Intl.DateTimeFormat('en-GB', { weekday: 'short', timeZone: 'UTC' });
const MONTH = new Intl.DateTimeFormat('en-GB', { month: 'short', timeZone: 'UTC' });

/** A day in short words, without its year: "Thu 12 Nov". */
export function dayWords(day: string): string {
  if (day === '') return 'Pick a day';
  const date = new Date(`${day}T00:00:00Z`);
  return `${WEEKDAY.format(date)} ${date.getUTCDate()} ${MONTH.format(date)}`;
}
