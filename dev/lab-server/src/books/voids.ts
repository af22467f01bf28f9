import type { Records, Taken } from './records.ts';

interface KnownVoid extends Taken {
  reason: string;
  /** The time and the lab's day of the void. */
  at: string;
  day: string;
}

/**
 * The void of a record, or null. If two computers voided it, the earlier void gives the reason; for equal times, that with the
 * lower id. The void counts from the first one in the log.
 */
export function voidOf(records: Records, targetId: string): KnownVoid | null {
  const voids = records.voids.get(targetId) ?? [];
  const [known] = voids;
  const [standing] = voids.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at) || (a.id < b.id ? -1 : 1));
  if (!known || !standing) return null;
  return { ...records.takenOf(known.id), reason: standing.reason, at: standing.at, day: known.labBusinessDay };
}
