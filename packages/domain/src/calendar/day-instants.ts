// Finds the instants at which a lab's calendar days begin and end.
import { DAY_MS, parseDay, utcMs } from './days.ts';
import { calendarDate, localParts } from './zoned-time.ts';

const MINUTE_MS = 60_000;

/** How far a time zone is ahead of UTC at an instant, in milliseconds. */
export function zoneOffset(at: Date, timeZone: string): number {
  const { year, month, day, hour, minute } = localParts(at, timeZone);
  const wallClock = utcMs(year, month, day) + (hour * 60 + minute) * MINUTE_MS;
  return wallClock - Math.floor(at.getTime() / MINUTE_MS) * MINUTE_MS;
}

/**
 * Converts a local time in a time zone to an instant. `wallClock` is what `Date.UTC` returns for the local date and time. If
 * daylight saving skips or repeats that time, the result may lie before or after the change.
 */
export function instantFromLocalTime(wallClock: number, timeZone: string): Date {
  const guess = new Date(wallClock - zoneOffset(new Date(wallClock), timeZone));
  return new Date(wallClock - zoneOffset(guess, timeZone));
}

export function dayStart(day: string, timeZone: string): Date {
  const { year, month, day: dayOfMonth } = parseDay(day);
  const midnight = utcMs(year, month, dayOfMonth);
  const start = instantFromLocalTime(midnight, timeZone);
  // If daylight saving skips midnight, one of these two times is still on the day before. So the later time is used.
  return new Date(Math.max(start.getTime(), midnight - zoneOffset(start, timeZone)));
}

/** The first and the last instant of a range of calendar days. */
export function rangeInstants({ from, to }: { from: string; to: string }, timeZone: string): { from: string; to: string } {
  return {
    from: dayStart(from, timeZone).toISOString(),
    to: new Date(dayStart(dayAfter(to), timeZone).getTime() - 1).toISOString(),
  };
}

/** The first calendar day that begins at the instant or later. */
export function firstWholeDay(instant: string, timeZone: string): string {
  const day = calendarDate(instant, timeZone);
  return dayStart(day, timeZone).getTime() >= Date.parse(instant) ? day : dayAfter(day);
}

const dayAfter = (day: string): string => new Date(Date.parse(day) + DAY_MS).toISOString().slice(0, 10);
