// The days that a report covers: one day, one month or a custom range. Days after today's date at the lab aren't included.
import { DAY_MS, daysInMonth, isoDay, parseDay } from '@orvane/domain';

/** A range of days, `YYYY-MM-DD`, including both ends. The days are dates in the lab's time zone. */
export interface DayRange {
  from: string;
  to: string;
}

/** The day, month or custom range selected in the date picker. Months are `YYYY-MM`. */
export type DaysFocus = { kind: 'day'; day: string } | { kind: 'month'; month: string } | ({ kind: 'custom' } & DayRange);
export type DaysUnit = DaysFocus['kind'];

export const monthOf = (day: string): string => day.slice(0, 7);

export const firstDay = (month: string): string => `${month}-01`;
export const lastDay = (month: string): string => {
  const { year, month: ofYear } = parseDay(month);
  return `${month}-${daysInMonth(year, ofYear)}`;
};

/** Returns the first and last day of a month. For the current month, the range ends today. */
export const monthRange = (month: string, today: string): DayRange => ({
  from: firstDay(month),
  to: month === monthOf(today) ? today : lastDay(month),
});

export function focusRange(focus: DaysFocus, today: string): DayRange {
  switch (focus.kind) {
    case 'day':
      return { from: focus.day, to: focus.day };
    case 'month':
      return monthRange(focus.month, today);
    case 'custom':
      return { from: focus.from, to: focus.to };
  }
}

export const daysBefore = (day: string, count: number): string =>
  new Date(Date.parse(day) - count * DAY_MS).toISOString().slice(0, 10);

/**
 * The days for which Home and the cash page show the cash counts that differ. Drawers are often counted in the evening, and the
 * manager reads about the count only in the morning.
 */
export const yesterdayAndToday = (today: string): DayRange => ({ from: daysBefore(today, 1), to: today });

/** Returns the earlier of two days, or of two months. */
export const upTo = (latest: string, time: string) => (time > latest ? latest : time);

export const dayFocus = (day: string, today: string): DaysFocus => ({ kind: 'day', day: upTo(today, day) });
export const monthFocus = (month: string, today: string): DaysFocus => ({ kind: 'month', month: upTo(monthOf(today), month) });
export const customFocus = ({ from, to }: DayRange, today: string): DaysFocus => ({
  kind: 'custom',
  from: upTo(today, from),
  to: upTo(today, to),
});

/** Returns the date picker's first selection: the given day or range, or the current month. */
export function startFocus(today: string, start?: string | DayRange): DaysFocus {
  if (start === undefined) return monthFocus(monthOf(today), today);
  if (typeof start === 'string') return dayFocus(start, today);
  const { from, to } = start;
  const month = monthOf(from);
  if (from === firstDay(month) && monthOf(to) === month && (to === lastDay(month) || to === today))
    return { kind: 'month', month };
  return from === to ? { kind: 'day', day: from } : { kind: 'custom', from, to };
}

/**
 * Switches the date picker to a single day, a month or a custom range. The new day or month is the last one of the old selection.
 * A new custom range has the same days as the old selection.
 */
export function changeUnit(focus: DaysFocus, unit: DaysUnit, today: string): DaysFocus {
  if (unit === focus.kind) return focus;
  const shown = focusRange(focus, today);
  if (unit === 'month') return { kind: 'month', month: monthOf(shown.to) };
  return unit === 'day' ? { kind: 'day', day: shown.to } : { kind: 'custom', ...shown };
}

export function shiftMonth(month: string, by: number): string {
  const { year, month: ofYear } = parseDay(month);
  const months = year * 12 + ofYear - 1 + by;
  return monthOf(isoDay({ year: Math.floor(months / 12), month: (months % 12) + 1, day: 1 }));
}

/**
 * The earliest date accepted for payments, expenses and other amounts. If a date is earlier, the user surely mistyped the year.
 */
export const EARLIEST_DAY = '2000-01-01';

export const DAY = /^\d{4}-\d\d-\d\d$/;
const MOST_DAYS = 366;

export function rangeProblem({ from, to }: DayRange): string | null {
  if (!DAY.test(from) || !DAY.test(to)) return 'Enter both days.';
  if (from > to) return 'The range ends before it starts.';
  const days = (Date.parse(to) - Date.parse(from)) / DAY_MS + 1;
  return days > MOST_DAYS ? 'A range is at most 366 days.' : null;
}
