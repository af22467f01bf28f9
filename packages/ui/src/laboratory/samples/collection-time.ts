// Converts between a time and the text of a date-and-time field. The field shows the lab's time zone, whatever zone this computer
// uses.
import { earliestCollection, instantFromLocalTime, isoDay, localParts } from '@orvane/domain';
import { format24HourTime } from '../../words/time-text.ts';

const FIELD_TEXT = /^(\d{4})-(\d\d)-(\d\d)T(\d\d):(\d\d)$/;

/** Formats a time as "2026-03-05T07:45". Seconds are dropped. */
export function toLocalInput(at: Date | string, timeZone: string): string {
  const clock = localParts(at, timeZone);
  return `${isoDay(clock)}T${format24HourTime(clock)}`;
}

/** Reads the text of a date-and-time field. Returns null if the text isn't a date with a time. */
export function fromLocalInput(text: string, timeZone: string): Date | null {
  const [, year, month, day, hour, minute] = FIELD_TEXT.exec(text)?.map(Number) ?? [];
  if (year === undefined || month === undefined || day === undefined) return null;
  return instantFromLocalTime(Date.UTC(year, month - 1, day, hour, minute), timeZone);
}

const MINUTE_MS = 60_000;

type Collection = {
  /** The collection time that the user entered. If it is null, the time of the click on "Collect" is recorded. */
  typed: string | null;
  timeZone: string;
  placedAt: string;
  now: Date;
};

/** Returns the time when the samples were taken, or a message that says what is wrong with the typed time. */
export function collectionTime({ typed, timeZone, placedAt, now }: Collection): { at: string } | { problem: string } {
  if (typed === null) return { at: now.toISOString() };
  const at = fromLocalInput(typed, timeZone);
  if (!at) return { problem: 'Enter the time as a date and a time.' };
  if (at > now) return { problem: 'That time is later than now. Pick a time that has passed.' };
  if (at.getTime() >= earliestCollection(placedAt, now)) return { at: at.toISOString() };
  // The field has no seconds. If the user picks the minute in which the invoice was made, the invoice's exact time is recorded as
  // the collection time.
  const placed = Date.parse(placedAt);
  const inItsMinute = at.getTime() >= placed - (placed % MINUTE_MS);
  return inItsMinute
    ? { at: new Date(placed).toISOString() }
    : { problem: 'That time is before the invoice was made. Pick a later time.' };
}
