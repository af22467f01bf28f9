// Names of months for the day book.
import { parseDay } from '@orvane/domain';
import { MONTH_NAMES } from '@orvane/templates/table';
import { type DayRange, firstDay, lastDay, monthOf } from '../report-days.ts';

/** Returns the month's name without its year: "October" for "2026-10". */
export const monthOnly = (month: string): string => MONTH_NAMES[parseDay(month).month - 1] ?? '';

/** Formats a month with its year: "October 2026". */
export { monthText as monthName } from '../../words/time-text.ts';

/** Returns the month, `YYYY-MM`, if the range covers exactly one whole month; otherwise null. */
export function wholeMonthOf(range: DayRange | null): string | null {
  if (!range) return null;
  const month = monthOf(range.from);
  return range.from === firstDay(month) && range.to === lastDay(month) ? month : null;
}

/** Returns the label of the totals row: "October" for a whole month, "October so far" for the current one, otherwise "Total". */
export function totalsLabel({ from, to }: DayRange, today: string): string {
  const month = monthOf(from);
  if (from !== firstDay(month) || monthOf(to) !== month) return 'Total';
  if (to >= today) return `${monthOnly(month)} so far`;
  return to === lastDay(month) ? monthOnly(month) : 'Total';
}
