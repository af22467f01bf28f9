// The details printed on a report, such as its period. The back end adds who created it and when.
import { localParts } from '@orvane/domain';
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
 * Returns the details that are printed on a report. If its numbers may be outdated when it is printed, pass `readAt`, the time
 * when they were loaded. The period then reads "10-Nov-2026, as read at 1:00 pm".
 */
export function tableMeta(range: DayRange | null, timeZone: string, readAt?: string): TableMeta {
  const days = periodText(range);
  const period = days && readAt ? `${days}, as read at ${formatTime(localParts(readAt, timeZone))}` : days;
  return { generatedAt: new Date().toISOString(), generatedBy: '', labName: '', timeZone, ...(period && { period }) };
}
