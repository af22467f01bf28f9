import type { Records, Taken } from './records.ts';

interface KnownVoid extends Taken {
  reason: string;
  /** The instant and the lab day of the void. */
  at: string;
  day: string;
}

/**
 * The void of a record. When two people voided it on two computers, the first one's reason stands, and at the same instant
 * that of the lower id; yet it counts from the place in the log where the server first knew of a void.
 */
export function voidOf(records: Records, targetId: string): KnownVoid | null {
  const voids = records.voids.get(targetId) ?? [];
  const [known] = voids;
  const [standing] = voids.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at) || (a.id < b.id ? -1 : 1));
  if (!known || !standing) return null;
  return { ...records.takenOf(known.id), reason: standing.reason, at: standing.at, day: known.labBusinessDay };
}
