/** When an order is ready: its instant plus the longest of its tests' targets in minutes, or null when none has one. */
export function readyAt(orderedAt: Date | string, targets: readonly (number | null)[]): string | null {
  const minutes = targets.filter(target => target !== null);
  if (minutes.length === 0) return null;
  return new Date(new Date(orderedAt).getTime() + Math.max(...minutes) * 60_000).toISOString();
}
