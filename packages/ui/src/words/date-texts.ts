// Moments of the lab's records on the server, on this computer's own clock.
import { localParts } from '@orvane/domain';
import { clockTime, dayAndMonth, wholeDay } from './time-text.ts';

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

/** As in 7 Nov 2026. */
export const dateText = (instant: string): string => wholeDay(onThisComputer(instant));

/** When something stops working: 7 Nov 2026, 14:30. */
export function expiryText(instant: string): string {
  const at = onThisComputer(instant);
  return `${wholeDay(at)}, ${clockTime(at)}`;
}

/** When something was recorded: 7 Nov 2026 09:05. */
export function whenText(instant: string): string {
  const at = onThisComputer(instant);
  return `${wholeDay(at)} ${clockTime(at)}`;
}

/** For a dense row, in the lab's time zone: 6 Nov, with its year in any but the running one. */
export function shortDateText(instant: string, timeZone: string, now: Date | string = new Date()): string {
  const day = localParts(instant, timeZone);
  return day.year === localParts(now, timeZone).year ? dayAndMonth(day) : wholeDay(day);
}

/** For a dense row: 7 Nov 09:05. */
export function shortWhenText(instant: string): string {
  const at = onThisComputer(instant);
  return `${dayAndMonth(at)} ${clockTime(at)}`;
}

/** To the second: 7 Nov 2026, 09:05:07. */
export function exactWhenText(instant: string): string {
  const at = onThisComputer(instant);
  return `${wholeDay(at)}, ${clockTime(at)}:${String(at.second).padStart(2, '0')}`;
}
