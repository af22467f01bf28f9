// The lab's months as the money book names them.
import { daysInMonth, parseDay } from '@orvane/domain';
import { MONTH_NAMES } from '@orvane/templates/table';
import { type DayRange, monthOf } from '../report-days.ts';

/** As in October, of 2026-10. */
export const monthOnly = (month: string): string => MONTH_NAMES[parseDay(month).month - 1] ?? '';

/** As in October 2026. */
export const monthName = (month: string): string => `${monthOnly(month)} ${parseDay(month).year}`;

function lastDayOf(month: string): string {
  const { year, month: ofYear } = parseDay(month);
  return `${month}-${daysInMonth(year, ofYear)}`;
}

/** The month that these days are, from its first to its last. */
export function wholeMonthOf(range: DayRange | null): string | null {
  if (!range) return null;
  const month = monthOf(range.from);
  return range.from === `${month}-01` && range.to === lastDayOf(month) ? month : null;
}

/** What the totals of these days are called. */
export function totalsLabel({ from, to }: DayRange, today: string): string {
  const month = monthOf(from);
  if (from !== `${month}-01` || monthOf(to) !== month) return 'Total';
  if (to >= today) return `${monthOnly(month)} so far`;
  return to === lastDayOf(month) ? monthOnly(month) : 'Total';
}
