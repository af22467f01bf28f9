import { parseDay } from '@orvane/domain';
import { dayAndMonth, weekdayOf } from '../words/time-text.ts';
import { DAY } from './report-days.ts';

/** Formats a lab day as "Thu 19 Nov". Returns any text that isn't a date unchanged. */
export function dayName(day: string): string {
  if (!DAY.test(day)) return day;
  const parts = parseDay(day);
  return `${weekdayOf(parts)} ${dayAndMonth(parts)}`;
}
