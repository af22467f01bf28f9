// The lab's months as the money book names them.
import { parseDay } from '@orvane/domain';
import { MONTH_NAMES } from '@orvane/templates/table';
import { type DayRange, firstDay, lastDay, monthOf } from '../report-days.ts';

/** As in October, of 2026-10. */
export const monthOnly = (month: string): string => MONTH_NAMES[parseDay(month).month - 1] ?? '';

/** As in October 2026. */
export { monthText as monthName } from '../../words/time-text.ts';

/** The month that these days are, from its first to its last. */
export function wholeMonthOf(range: DayRange | null): string | null {
  if (!range) return null;
  const month = monthOf(range.from);
  return range.from === firstDay(month) && range.to === lastDay(month) ? month : null;
}

/** What the totals of these days are called. */
export function totalsLabel({ from, to }: DayRange, today: string): string {
  const month = monthOf(from);
  if (from !== firstDay(month) || monthOf(to) !== month) return 'Total';
  if (to >= today) return `${monthOnly(month)} so far`;
  return to === lastDay(month) ? monthOnly(month) : 'Total';
}
