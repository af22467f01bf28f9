// The instants between which a lab's days lie.
import { DAY_MS, parseDay, utcMs } from './days.ts';
import { localParts } from './zoned-time.ts';

const MINUTE_MS = 60_000;

/** How far a time zone is ahead of UTC at an instant, in milliseconds. */
export function zoneOffset(at: Date, timeZone: string): number {
  const { year, month, day, hour, minute } = localParts(at, timeZone);
  const wallClock = utcMs(year, month, day) + (hour * 60 + minute) * MINUTE_MS;
  return wallClock - Math.floor(at.getTime() / MINUTE_MS) * MINUTE_MS;
}

/**
 * The instant at which the clocks of a time zone show a reading, given as the milliseconds of the same reading in UTC. One that
 * they skip or show twice lands on the side of the change that the first estimate falls on.
 */
export function instantAt(wallClock: number, timeZone: string): Date {
  const guess = new Date(wallClock - zoneOffset(new Date(wallClock), timeZone));
  return new Date(wallClock - zoneOffset(guess, timeZone));
}

/** The first instant of a lab day. */
export function dayStart(day: string, timeZone: string): Date {
  const { year, month, day: dayOfMonth } = parseDay(day);
  const midnight = utcMs(year, month, dayOfMonth);
  const start = instantAt(midnight, timeZone);
  // Where the clock skips midnight, one of two estimates still lies on the day before.
  return new Date(Math.max(start.getTime(), midnight - zoneOffset(start, timeZone)));
}

/** The first and the last instant of a run of lab days. */
export function rangeInstants({ from, to }: { from: string; to: string }, timeZone: string): { from: string; to: string } {
  const after = new Date(Date.parse(to) + DAY_MS).toISOString().slice(0, 10);
  return {
    from: dayStart(from, timeZone).toISOString(),
    to: new Date(dayStart(after, timeZone).getTime() - 1).toISOString(),
  };
}
