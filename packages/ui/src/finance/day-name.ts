import { parseDay } from '@orvane/domain';
import { dayAndMonth, weekdayOf } from '../words/time-text.ts';
import { DAY } from './report-days.ts';

/** Formats a date, `YYYY-MM-DD`, as "Thu 19 Nov". If the text isn't a date, it is returned unchanged. */
export function dayName(day: string): string {
  if (!DAY.test(day)) return day;
  const parts = parseDay(day);
  return `${weekdayOf(parts)} ${dayAndMonth(parts)}`;
}
