// A line that was voided or corrected goes on standing where it stood, so that no other one moves up under the hand.
import { useRef } from 'react';

/** Where the lines of the shown days stand, while the same days are shown. */
export interface Places {
  /** The keys of each day's lines from the top. */
  standing: Map<string, string[]>;
  /** By the id of an entry made as a correction, that of the entry it replaces. */
  corrected: Map<string, string>;
  /** The ids of entries that were seen before they were voided. */
  seenLive: Set<string>;
}

/** An entry is the same line before and after it is sent or voided. */
export const entryKey = (day: string, id: string): string => `${day} ${id}`;

export const noPlaces = (): Places => ({ standing: new Map(), corrected: new Map(), seenLive: new Set() });

export function usePlaces(days: string | null): Places {
  const kept = useRef({ days, places: noPlaces() });
  if (kept.current.days !== days) kept.current = { days, places: noPlaces() };
  return kept.current.places;
}

/**
 * The lines of a day in their own order, but for those that were voided here or stand for a corrected one: these stay above
 * the line that they stood above, since new ones come on top. A corrected line itself goes to the end.
 */
export function keepPlaces<Line>(
  { standing, corrected }: Places,
  day: string,
  lines: readonly Line[],
  keyOf: (line: Line) => string,
  isVoided: (line: Line) => boolean,
): Line[] {
  const byKey = new Map(lines.map(line => [keyOf(line), line]));
  let before = standing.get(day) ?? [];
  const replaced = new Set<string>();
  const replacing = new Set<string>();
  for (const [id, oldId] of corrected) {
    const [key, old] = [entryKey(day, id), entryKey(day, oldId)];
    if (!byKey.has(key) || !byKey.has(old)) continue;
    replacing.add(key);
    replaced.add(old);
    if (!before.includes(key)) before = before.map(one => (one === old ? key : one));
  }

  const isKept = (key: string, line: Line | undefined) => line !== undefined && (replacing.has(key) || isVoided(line));
  const kept = new Set(before.filter(key => isKept(key, byKey.get(key))));
  const shown = [...byKey.keys()].filter(key => !replaced.has(key) && !kept.has(key));
  let below = shown.length;
  for (const key of before.toReversed()) {
    if (!byKey.has(key) || replaced.has(key)) continue;
    if (kept.has(key)) shown.splice(below, 0, key);
    else below = shown.indexOf(key);
  }
  shown.push(...replaced);
  standing.set(day, shown);
  return shown.flatMap(key => byKey.get(key) ?? []);
}
