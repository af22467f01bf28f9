// Months are closed in order, and never opened again. If a record for a closed month arrives later, it is booked on the day of
// its arrival.
import { calendarDate } from '@orvane/domain';
import type { Records, Taken } from './records.ts';

export const monthOf = (day: string): string => day.slice(0, 7);

/** Whether a day's month was already closed when the entry at `position` was added to the log. */
export const wasClosed = ({ closings }: Records, day: string, position: number): boolean =>
  closings.some(closing => closing.position < position && monthOf(day) <= closing.month);

/**
 * Returns the position of the entry in the server's log that closed the accounts for the month of `day`. Infinity if this month
 * is still open. Closing a month also closes all earlier months.
 */
export const closingPositionOf = ({ closings }: Records, day: string): number =>
  closings.find(({ month }) => monthOf(day) <= month)?.position ?? Number.POSITIVE_INFINITY;

export interface Counted {
  day: string;
  /** The day to which the record belongs, if that day's month was already closed when the record arrived; null otherwise. */
  late: { belongsDay: string } | null;
}

/**
 * The day on which a record counts in the lab's accounts. A record that arrived after its month was closed counts on the day of
 * its arrival.
 */
export function findCountingDay(records: Records, belongsDay: string, taken: Taken, timeZone: string): Counted {
  if (!wasClosed(records, belongsDay, taken.position)) return { day: belongsDay, late: null };
  return { day: calendarDate(taken.receivedAt, timeZone), late: { belongsDay } };
}
