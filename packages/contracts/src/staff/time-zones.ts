// Checks the names of time zones. Older names are accepted too, although the runtime doesn't list them.
import { z } from 'zod';

/** The time zone of a lab that hasn't chosen one. */
export const DEFAULT_TIME_ZONE = 'Asia/Kolkata';

export const KNOWN_TIME_ZONES: ReadonlySet<string> = new Set([...Intl.supportedValuesOf('timeZone'), 'UTC']);

const AREA_AND_PLACE = /^[A-Z][^/]*(\/[A-Z][^/]*)+$/;

/**
 * Returns whether a time zone's name is valid, even if the runtime doesn't list it. Some runtimes list "Asia/Calcutta" but not
 * "Asia/Kolkata", the default time zone of labs.
 */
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
