// Formats dates and times in the given time zone, usually the lab's. Uses the month names of the printed documents, because the
// browser writes some names differently, such as "Sept".
import { type CalendarDay, calendarDate, localParts, parseDay, utcMs } from '@orvane/domain';
import { formatTime, SHORT_MONTH_NAMES } from '@orvane/templates/page';
import { MONTH_NAMES } from '@orvane/templates/table';

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

export const OWN_ZONE = Intl.DateTimeFormat().resolvedOptions().timeZone;

/** Returns the day of the week: "Thu". */
export const weekdayOf = ({ year, month, day }: CalendarDay): string =>
  WEEKDAYS[new Date(utcMs(year, month, day)).getUTCDay()] ?? '';

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Formats a date without its year: "7 Nov". Use `shortDate` for dates that may be long ago. */
export const dayAndMonth = ({ month, day }: Pick<CalendarDay, 'month' | 'day'>): string =>
  `${day} ${SHORT_MONTH_NAMES[month - 1]}`;

/**
 * Formats a date for a list: "7 Nov". A date that is at least eleven months old gets its year, "7 Nov 2025". Otherwise, last
 * year's 7 November would look like this year's.
 */
export const shortDate = (date: CalendarDay, now: Date | string = new Date()): string =>
  utcMs(date.year, date.month + 11, date.day) < new Date(now).getTime() ? dayMonthAndYear(date) : dayAndMonth(date);

/** Formats a lab day, `YYYY-MM-DD`, like `shortDate`. */
export const shortDay = (day: string, now?: Date | string): string => shortDate(parseDay(day), now);

/**
 * Returns the day as "7 Nov", or null if it is today. The invoice numbers on the screen start again at 1 every day, so older ones
 * need their day.
 */
export const dayUnlessToday = (day: string, today: string): string | null => (day === today ? null : shortDay(day, today));

export const shortMonthAndYear = ({ year, month }: Pick<CalendarDay, 'year' | 'month'>): string =>
  `${SHORT_MONTH_NAMES[month - 1]} ${year}`;

/** Formats a month given as `YYYY-MM`: "November 2026". */
export const monthText = (month: string): string => `${MONTH_NAMES[Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`;

/** Formats a date: "7 Nov 2026". */
export const dayMonthAndYear = (day: CalendarDay): string => `${dayAndMonth(day)} ${day.year}`;

export const format24HourTime = ({ hour, minute }: { hour: number; minute: number }): string =>
  `${twoDigits(hour)}:${twoDigits(minute)}`;

/** Formats a date given as `YYYY-MM-DD`: "7 Nov 2026". */
export const formatDay = (day: string): string => dayMonthAndYear(parseDay(day));

/** Formats a date with its time: "8 Nov 2026, 10:00 am". */
export function formatWhen(instant: string, timeZone: string): string {
  const at = localParts(instant, timeZone);
  return `${dayMonthAndYear(at)}, ${formatTime(at)}`;
}

/** Formats a date and time in this computer's own time zone. */
export const formatWhenHere = (instant: string): string => formatWhen(instant, OWN_ZONE);

/** Formats the time when results will be ready: "today, 6:00 pm" or "Mon, 9 Nov, 10:00 am". */
export function formatReadyAt(instant: string, now: Date | string, timeZone: string): string {
  const at = localParts(instant, timeZone);
  if (isSameDay(instant, now, timeZone)) return `today, ${formatTime(at)}`;
  return `${weekdayOf(at)}, ${shortDate(at, now)}, ${formatTime(at)}`;
}

/** A short form of the time when results will be ready: "14:12" if that is today, otherwise "28 Oct 14:12". */
export function formatReadyShort(instant: string, now: Date | string, timeZone: string): string {
  const at = localParts(instant, timeZone);
  return isSameDay(instant, now, timeZone) ? format24HourTime(at) : `${shortDate(at, now)} ${format24HourTime(at)}`;
}

const isSameDay = (instant: string, now: Date | string, timeZone: string) =>
  calendarDate(instant, timeZone) === calendarDate(now, timeZone);
