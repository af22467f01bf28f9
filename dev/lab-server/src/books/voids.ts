import type { Records, Taken } from './records.ts';

interface KnownVoid extends Taken {
  reason: string;
  /** The time when the record was cancelled. `day` is the date of the cancellation in the lab's books. */
  at: string;
  day: string;
}

/**
 * Returns how a record was cancelled, or null if it wasn't. Two offline computers may both have cancelled it. The reason and time
 * are then those of the earlier cancellation, as on the lab's computers. The day and the position in the server's log are those
 * of the cancellation that arrived first, so that closed months don't change.
 */
export function voidOf(records: Records, targetId: string): KnownVoid | null {
  const voids = records.voids.get(targetId) ?? [];
  const [known] = voids;
  const [standing] = voids.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at) || (a.id < b.id ? -1 : 1));
  if (!known || !standing) return null;
  return { ...records.takenOf(known.id), reason: standing.reason, at: standing.at, day: known.labBusinessDay };
}
