import type { Records, Taken } from './records.ts';

interface KnownVoid extends Taken {
  reason: string;
  /** The time when the record was cancelled. `day` is the date of the cancellation in the lab's books. */
  at: string;
  day: string;
}

/**
 * Returns how a record was cancelled, or null if it wasn't. Two offline computers may both have cancelled it. Then `reason` and
 * `at` come from the cancellation that was made first, as on the lab's computers. The other fields come from the cancellation
 * that reached the server first, so that closed months don't change.
 */
export function voidOf(records: Records, targetId: string): KnownVoid | null {
  const voids = records.voids.get(targetId) ?? [];
  const [known] = voids;
  const [standing] = voids.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at) || (a.id < b.id ? -1 : 1));
  if (!known || !standing) return null;
  return { ...records.takenOf(known.id), reason: standing.reason, at: standing.at, day: known.labBusinessDay };
}
