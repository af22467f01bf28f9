import type { Records, Taken } from './records.ts';

interface KnownVoid extends Taken {
  reason: string;
  /** The time when the record was cancelled. `day` is the date of the cancellation in the lab's books. */
  at: string;
  day: string;
}

/**
 * Finds out how a record was cancelled, or returns null if it wasn't. If two offline computers both cancelled it, the reason and
 * time are those of the earlier cancellation. The day and `position` are those of the cancellation that reached the server first.
 */
export function voidOf(records: Records, targetId: string): KnownVoid | null {
  const voids = records.voids.get(targetId) ?? [];
  const [known] = voids;
  const [standing] = voids.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at) || (a.id < b.id ? -1 : 1));
  if (!known || !standing) return null;
  return { ...records.takenOf(known.id), reason: standing.reason, at: standing.at, day: known.labBusinessDay };
}
