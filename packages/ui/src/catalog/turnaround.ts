// A test's turnaround target is stored in minutes. This file converts it to the hours and minutes of the form and back, and to
// text.
import { MAX_SLO_MINUTES } from '@orvane/contracts';
import { minutesText } from '../words/minutes-text.ts';

export const TURNAROUND_HELP = 'Turnaround is whole hours and minutes (0 to 59), up to 30 days, such as 2 h 30 min.';

export type TurnaroundParts = { hours: string; minutes: string };

export function turnaroundParts(target: number | null): TurnaroundParts {
  if (target === null) return { hours: '', minutes: '' };
  return { hours: String(Math.floor(target / 60)), minutes: String(target % 60) };
}

/** Returns the turnaround target in minutes. Null if nothing was typed; undefined if the typed hours or minutes are invalid. */
export function turnaroundOf({ hours, minutes }: TurnaroundParts): number | null | undefined {
  const [typedHours, typedMinutes] = [hours.trim(), minutes.trim()];
  if (typedHours === '' && typedMinutes === '') return null;
  if (!/^\d{0,3}$/.test(typedHours) || !/^\d{0,2}$/.test(typedMinutes) || Number(typedMinutes) > 59) return undefined;
  const target = Number(typedHours) * 60 + Number(typedMinutes);
  return target <= MAX_SLO_MINUTES ? target : undefined;
}

/** Returns a text such as "2 h 30 min", or an empty one if there is no target. */
export function turnaroundText(target: number | null): string {
  if (target === null) return '';
  return target === 0 ? '0 min' : minutesText(target);
}
