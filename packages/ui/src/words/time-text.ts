// Days and moments as the screens write them, in the zone that they are given: the lab's. Written from our own names, since the
// locale services spell some months longer ("Sept") than prints do.
import { type CalendarDay, calendarDate, localParts, parseDay, utcMs } from '@orvane/domain';
import { formatTime, SHORT_MONTH_NAMES } from '@orvane/templates/page';
import { MONTH_NAMES } from '@orvane/templates/table';

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

export const OWN_ZONE = Intl.DateTimeFormat().resolvedOptions().timeZone;

/** As in Thu. */
export const weekdayOf = ({ year, month, day }: CalendarDay): string =>
  WEEKDAYS[new Date(utcMs(year, month, day)).getUTCDay()] ?? '';

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** As in 7 Nov. */
export const dayAndMonth = ({ month, day }: Pick<CalendarDay, 'month' | 'day'>): string =>
  `${day} ${SHORT_MONTH_NAMES[month - 1]}`;

/** A lab day, `YYYY-MM-DD`, as in 7 Nov. */
export const shortDay = (day: string): string => dayAndMonth(parseDay(day));

/** Names the lab day of whatever isn't of today, as in 7 Nov; day numbers begin anew each day. */
export const otherDay = (day: string, today: string): string | null => (day === today ? null : shortDay(day));

/** As in Mar 2024. */
export const monthAndYear = ({ year, month }: Pick<CalendarDay, 'year' | 'month'>): string =>
  `${SHORT_MONTH_NAMES[month - 1]} ${year}`;

/** A month, `YYYY-MM`, as in November 2026. */
export const monthText = (month: string): string => `${MONTH_NAMES[Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`;

/** As in 7 Nov 2026. */
export const wholeDay = (day: CalendarDay): string => `${dayAndMonth(day)} ${day.year}`;

/** As in 14:12. */
export const clockTime = ({ hour, minute }: { hour: number; minute: number }): string =>
  `${twoDigits(hour)}:${twoDigits(minute)}`;

/** A lab day, `YYYY-MM-DD`, as in 7 Nov 2026. */
export const formatDay = (day: string): string => wholeDay(parseDay(day));

/** As in 8 Nov 2026, 10:00 am. */
export function formatWhen(instant: string, timeZone: string): string {
  const at = localParts(instant, timeZone);
  return `${wholeDay(at)}, ${formatTime(at)}`;
}

/** The same on this computer's own clock. */
export const formatWhenHere = (instant: string): string => formatWhen(instant, OWN_ZONE);

/** When results will be ready, as the desk says it: "today, 6:00 pm", else "Mon, 9 Nov, 10:00 am". */
export function formatReadyAt(instant: string, now: Date | string, timeZone: string): string {
  const at = localParts(instant, timeZone);
  if (isSameDay(instant, now, timeZone)) return `today, ${formatTime(at)}`;
  return `${weekdayOf(at)}, ${dayAndMonth(at)}, ${formatTime(at)}`;
}

/** The same for a dense row: "14:12", on another day "28 Oct 14:12". */
export function formatReadyShort(instant: string, now: Date | string, timeZone: string): string {
  const at = localParts(instant, timeZone);
  return isSameDay(instant, now, timeZone) ? clockTime(at) : `${dayAndMonth(at)} ${clockTime(at)}`;
}

const isSameDay = (instant: string, now: Date | string, timeZone: string) =>
  calendarDate(instant, timeZone) === calendarDate(now, timeZone);
