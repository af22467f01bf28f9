// Months close in order and for good. What the server takes afterwards for their days counts on the day on which it came.
import { calendarDate } from '@orvane/domain';
import type { Records, Taken } from './records.ts';

export const monthOf = (day: string): string => day.slice(0, 7);

/** Whether a day's month had been closed when the log came to a place. */
export const wasClosed = ({ closings }: Records, day: string, position: number): boolean =>
  closings.some(closing => closing.position < position && monthOf(day) <= closing.month);

/** Where in the log a day's figures were frozen; after everything while its month is open. */
export const frozenAt = ({ closings }: Records, day: string): number =>
  closings.find(({ month }) => monthOf(day) <= month)?.position ?? Number.POSITIVE_INFINITY;

export interface Counted {
  day: string;
  /** The day that it belongs to, when that day's month was closed before. */
  late: { belongsDay: string } | null;
}

/** The day on which something of a day counts that the server took at a place in the log. */
export function countedOn(records: Records, belongsDay: string, taken: Taken, timeZone: string): Counted {
  if (!wasClosed(records, belongsDay, taken.position)) return { day: belongsDay, late: null };
  return { day: calendarDate(taken.receivedAt, timeZone), late: { belongsDay } };
}
