// What a printed or saved report says of itself. Who made it, and when, is stamped by the back end.
import { localParts } from '@orvane/domain';
import { formatTime } from '@orvane/templates/page';
import { formatDay, type TableMeta } from '@orvane/templates/table';
import type { DayRange } from './report-days.ts';

/** As in 01-Nov-2026 to 10-Nov-2026, or one day alone. */
export function periodText(period: DayRange | null): string | undefined {
  if (!period) return undefined;
  const { from, to } = period;
  return from === to ? formatDay(from) : `${formatDay(from)} to ${formatDay(to)}`;
}

/** `readAt` is given where the figures may be older than the paper: "10-Nov-2026, as read at 1:00 pm". */
export function tableMeta(range: DayRange | null, timeZone: string, readAt?: string): TableMeta {
  const days = periodText(range);
  const period = days && readAt ? `${days}, as read at ${formatTime(localParts(readAt, timeZone))}` : days;
  return { generatedAt: new Date().toISOString(), generatedBy: '', labName: '', timeZone, ...(period && { period }) };
}
