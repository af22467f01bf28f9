/** Held targets have no upper limit, but the instants that records carry do. */
const LATEST = Date.parse('9999-12-31T23:59:59.999Z');

/** When an order is ready: its instant plus the longest of its tests' targets in minutes, or null when none has one. */
export function readyAt(orderedAt: Date | string, targets: readonly (number | null)[]): string | null {
  const minutes = targets.filter(target => target !== null);
  if (minutes.length === 0) return null;
  return new Date(Math.min(new Date(orderedAt).getTime() + Math.max(...minutes) * 60_000, LATEST)).toISOString();
}
