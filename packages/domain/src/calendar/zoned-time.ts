// Finds the local date and time of an instant in a named time zone.
import { type CalendarDay, isoDay } from './days.ts';

export interface LocalParts extends Readonly<CalendarDay> {
  /** The hour, from 0 to 23. */
  readonly hour: number;
  readonly minute: number;
}

// Creating a formatter takes fifty times as long as using it, and lists format thousands of dates. So the formatters are cached
// by time zone.
const clocks = new Map<string, Intl.DateTimeFormat>();

function clockOf(timeZone: string): Intl.DateTimeFormat {
  const made = clocks.get(timeZone);
  if (made) return made;
  const clock = new Intl.DateTimeFormat('en-US', {
    timeZone,
    calendar: 'gregory',
    numberingSystem: 'latn',
    hourCycle: 'h23',
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
  });
  clocks.set(timeZone, clock);
  return clock;
}

/** Whether this computer knows the time zone. A zone may be newer than the computer's time zone data. */
export function knowsTimeZone(timeZone: string): boolean {
  try {
    clockOf(timeZone);
    return true;
  } catch {
    return false;
  }
}

const MINUTE_MS = 60_000;
/**
 * Local times are cached only from 1973 on. Before that, the offset of some time zones from UTC included seconds, but the cache
 * works with whole minutes.
 */
const FIRST_KEPT = Date.UTC(1973, 0);
const MOST_KEPT = 10_000;
/** Cached local times by time zone and minute, since lists format the same times again and again. */
const kept = new Map<string, Map<number, LocalParts>>();

export function localParts(instant: Date | string, timeZone: string): LocalParts {
  const at = typeof instant === 'string' ? new Date(instant) : instant;
  if (!(at.getTime() >= FIRST_KEPT)) return readClock(at, timeZone);
  const minute = Math.floor(at.getTime() / MINUTE_MS);
  let known = kept.get(timeZone);
  const held = known?.get(minute);
  if (held) return held;
  const read = readClock(at, timeZone);
  if (!known || known.size >= MOST_KEPT) {
    known = new Map();
    kept.set(timeZone, known);
  }
  known.set(minute, read);
  return read;
}

function readClock(at: Date, timeZone: string): LocalParts {
  // Reading the numbers from the formatted text takes half the time of `formatToParts`.
  const numbers = clockOf(timeZone).format(at).match(/\d+/g) ?? [];
  const [month, day, year, hour, minute] = numbers.map(Number) as [number, number, number, number, number];
  // Some versions of `Intl` print midnight as hour 24.
  return { year, month, day, hour: hour % 24, minute };
}

export function calendarDate(instant: Date | string, timeZone: string): string {
  return isoDay(localParts(instant, timeZone));
}
