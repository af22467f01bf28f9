/** Rounds to whole minutes, and returns at least 1. */
export const wholeMinutes = (minutes: number) => Math.max(1, Math.round(minutes));

/** Formats minutes as "45 min", "2 h" or "2 h 5 min". The sign is ignored. */
export function minutesText(minutes: number): string {
  const whole = wholeMinutes(Math.abs(minutes));
  if (whole < 60) return `${whole} min`;
  return whole % 60 === 0 ? `${whole / 60} h` : `${Math.floor(whole / 60)} h ${whole % 60} min`;
}
