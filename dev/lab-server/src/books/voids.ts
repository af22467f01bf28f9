import type { Records, Taken } from './records.ts';

interface KnownVoid extends Taken {
  reason: string;
  /** The time when the record was cancelled. `day` is the lab's day on which the cancellation counts. */
  at: string;
  day: string;
}

/**
 * Finds the entry that cancels a record, or null. If two computers cancelled it, the reason comes from the earlier entry by time,
 * or from the lower id if the times are equal. The day and the log position come from the entry that reached the log first.
 */
export function voidOf(records: Records, targetId: string): KnownVoid | null {
  const voids = records.voids.get(targetId) ?? [];
  const [known] = voids;
  const [standing] = voids.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at) || (a.id < b.id ? -1 : 1));
  if (!known || !standing) return null;
  return { ...records.takenOf(known.id), reason: standing.reason, at: standing.at, day: known.labBusinessDay };
}
