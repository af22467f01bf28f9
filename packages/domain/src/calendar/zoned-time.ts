// The wall clock of an instant in a named time zone: what day and what minute it is for the lab.
import { type CalendarDay, formatDay } from './days.ts';

export interface LocalParts extends CalendarDay {
  /** 0 to 23. */
  hour: number;
  minute: number;
}

// Making a formatter costs fifty times what using one does, and lists ask for thousands of days.
const clocks = new Map<string, Intl.DateTimeFormat>();

function clockOf(timeZone: string): Intl.DateTimeFormat {
  const kept = clocks.get(timeZone);
  if (kept) return kept;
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

export function localParts(instant: Date | string, timeZone: string): LocalParts {
  const at = typeof instant === 'string' ? new Date(instant) : instant;
  // Reading the numbers off the text takes half the time of asking for the parts.
  const numbers = clockOf(timeZone).format(at).match(/\d+/g) ?? [];
  const [month, day, year, hour, minute] = numbers.map(Number) as [number, number, number, number, number];
  // Some time zone services print midnight as 24.
  return { year, month, day, hour: hour % 24, minute };
}

/** The calendar day of an instant in an IANA time zone. */
export function calendarDate(instant: Date | string, timeZone: string): string {
  return formatDay(localParts(instant, timeZone));
}
