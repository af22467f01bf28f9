// Which texts name a time zone: those the runtime lists, and the older names that it knows without listing them.
import { z } from 'zod';

/** The lab's own zone until its settings name one. */
export const DEFAULT_TIME_ZONE = 'Asia/Kolkata';

export const KNOWN_TIME_ZONES: ReadonlySet<string> = new Set([...Intl.supportedValuesOf('timeZone'), 'UTC']);

const AREA_AND_PLACE = /^[A-Z][^/]*(\/[A-Z][^/]*)+$/;

/** Some runtimes list "Asia/Calcutta" and leave out "Asia/Kolkata", so the list alone would refuse the lab's default. */
export function isTimeZoneName(value: string): boolean {
  if (KNOWN_TIME_ZONES.has(value)) return true;
  if (!AREA_AND_PLACE.test(value) || value === value.toUpperCase()) return false;
  try {
    new Intl.DateTimeFormat('en', { timeZone: value });
    return true;
  } catch {
    return false;
  }
}

export const timeZoneSchema = z.string().refine(isTimeZoneName, 'Not a time zone name');
