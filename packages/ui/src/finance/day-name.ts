import { parseDay } from '@orvane/domain';
import { dayAndMonth, weekdayOf } from '../words/time-text.ts';
import { DAY } from './report-days.ts';

/** A lab day as in Thu 19 Nov; any other text stands as it is. */
export function dayName(day: string): string {
  if (!DAY.test(day)) return day;
  const parts = parseDay(day);
  return `${weekdayOf(parts)} ${dayAndMonth(parts)}`;
}
