/**
 * The latest time that a record can store. `readyAt` never returns a later time, even if the time planned for a test is extremely
 * long.
 */
const LATEST = Date.parse('9999-12-31T23:59:59.999Z');

/**
 * Returns when an order should be ready: the order's time plus the longest target. `targets` holds the minutes planned for each
 * test. Null if no test has a target.
 */
export function readyAt(orderedAt: Date | string, targets: readonly (number | null)[]): string | null {
  const minutes = targets.filter(target => target !== null);
  if (minutes.length === 0) return null;
  return new Date(Math.min(new Date(orderedAt).getTime() + Math.max(...minutes) * 60_000, LATEST)).toISOString();
}
