// Keeps voided and corrected lines of the day book at their old position, so that no other line moves while the user clicks.
import { useRef } from 'react';

/**
 * The order in which the day book last showed its lines. With it, voided and corrected lines keep their places until the user
 * selects other days.
 */
export interface Places {
  /** For each day, the keys of the day book's lines (see `entryKey`), in the order in which they were last shown. */
  standing: Map<string, string[]>;
  /** Maps the id of a new, corrected entry to the id of the old entry that it replaces. */
  corrected: Map<string, string>;
  /**
   * The ids of all entries that were valid when the day book showed them. If one of them is voided now, this happened while the
   * list was open.
   */
  seenLive: Set<string>;
}

/** The key of an entry's line. It stays the same when the entry is sent or voided. */
export const entryKey = (day: string, id: string): string => `${day} ${id}`;

export const createEmptyPlaces = (): Places => ({ standing: new Map(), corrected: new Map(), seenLive: new Set() });

export function useRememberedLineOrder(days: string | null): Places {
  const kept = useRef({ days, places: createEmptyPlaces() });
  if (kept.current.days !== days) kept.current = { days, places: createEmptyPlaces() };
  return kept.current.places;
}

/**
 * Returns a day's lines in the order in which they are shown. A voided line stays where it was. A corrected entry takes the place
 * of its old version, which moves to the end.
 */
export function keepCorrectedLinesInPlace<Line>(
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
