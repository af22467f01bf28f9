// Formats times of server records. `shortDateText` uses the lab's time zone, all other functions use this computer's.
import { localParts } from '@orvane/domain';
import { dayMonthAndYear, format24HourTime, shortDate } from './time-text.ts';

function onThisComputer(instant: string) {
  const at = new Date(instant);
  return {
    year: at.getFullYear(),
    month: at.getMonth() + 1,
    day: at.getDate(),
    hour: at.getHours(),
    minute: at.getMinutes(),
    second: at.getSeconds(),
  };
}

/** Formats a date: "7 Nov 2026". */
export const dateText = (instant: string): string => dayMonthAndYear(onThisComputer(instant));

/** Formats the time when something expires: "7 Nov 2026, 14:30". */
export function expiryText(instant: string): string {
  const at = onThisComputer(instant);
  return `${dayMonthAndYear(at)}, ${format24HourTime(at)}`;
}

/** Formats the time when something was recorded: "7 Nov 2026 09:05". */
export function whenText(instant: string): string {
  const at = onThisComputer(instant);
  return `${dayMonthAndYear(at)} ${format24HourTime(at)}`;
}

/**
 * Formats a date in the lab's time zone for a narrow row: "6 Nov". The year is added if it isn't the current one, or if the date
 * is at least eleven months old.
 */
export function shortDateText(instant: string, timeZone: string, now: Date | string = new Date()): string {
  const day = localParts(instant, timeZone);
  return day.year === localParts(now, timeZone).year ? shortDate(day, now) : dayMonthAndYear(day);
}

/** Formats a time for a narrow row: "7 Nov 09:05". */
export function shortWhenText(instant: string, now?: Date | string): string {
  const at = onThisComputer(instant);
  return `${shortDate(at, now)} ${format24HourTime(at)}`;
}

/** Formats a time with seconds: "7 Nov 2026, 09:05:07". */
export function exactWhenText(instant: string): string {
  const at = onThisComputer(instant);
  return `${dayMonthAndYear(at)}, ${format24HourTime(at)}:${String(at.second).padStart(2, '0')}`;
}
