// The details printed on a report, such as its period. The back end adds who created it and when.
import { calendarDate, localParts } from '@orvane/domain';
import { formatTime } from '@orvane/templates/page';
import { formatDay, type TableMeta } from '@orvane/templates/table';
import type { DayRange } from './report-days.ts';

/** Formats the period: "01-Nov-2026 to 10-Nov-2026", or only one date for a single day. */
export function periodText(period: DayRange | null): string | undefined {
  if (!period) return undefined;
  const { from, to } = period;
  return from === to ? formatDay(from) : `${formatDay(from)} to ${formatDay(to)}`;
}

/**
 * Says when a report's figures were loaded: "as of 1:00 pm". Returns undefined if they were loaded after the report's last day,
 * because this would look like a time on that day.
 */
export function readAtText(range: DayRange | null, timeZone: string, readAt: string | null): string | undefined {
  if (!range || readAt === null || calendarDate(readAt, timeZone) > range.to) return undefined;
  return `as of ${formatTime(localParts(readAt, timeZone))}`;
}

/**
 * Returns the details that are printed on a report. A report may be printed long after its figures were loaded. If so, pass `readAt`,
 * the time of loading. The period then reads "10-Nov-2026, as of 1:00 pm".
 */
export function tableMeta(range: DayRange | null, timeZone: string, readAt: string | null = null): TableMeta {
  const readOn = readAt && calendarDate(readAt, timeZone);
  // A report that doesn't depend on days shows the day on which it was loaded.
  const days = range ?? (readOn ? { from: readOn, to: readOn } : null);
  const period = [periodText(days), readAtText(days, timeZone, readAt)].filter(Boolean).join(', ');
  return { generatedAt: new Date().toISOString(), generatedBy: '', labName: '', timeZone, ...(period && { period }) };
}
