/** The clocks of two computers may differ by this much without a warning: each may be 10 minutes wrong. */
export const CLOCK_DIFFERENCE_MS = 20 * 60_000;

/**
 * The earliest time that is accepted for the collection of an invoice's samples, in ms since 1970. Normally, it is the time of the
 * invoice. If that time is in the future, the front desk's clock is ahead. The invoice was then probably made in the last 20
 * minutes, because clocks rarely differ by more.
 */
export function earliestCollection(placedAt: string, now: Date): number {
  const placed = Date.parse(placedAt);
  return placed <= now.getTime() ? placed : now.getTime() - CLOCK_DIFFERENCE_MS;
}
