import { useRef } from 'react';

type Places = { view: unknown; ids: readonly string[] };

/**
 * Rows stay where they are while their list is read again, or the next click would take another. Only a new `view`, which is what
 * they are searched, filtered and ordered by, puts `listed` in its order. Of those listed before, all that are among `staying` stay.
 */
export function useKeptPlaces<Row extends { id: string }>(
  view: unknown,
  listed: readonly Row[],
  staying: readonly Row[],
): readonly Row[] {
  const places = useRef<Places>({ view, ids: [] });
  const before = places.current.view === view ? places.current.ids : [];
  const added = listed.filter(({ id }) => !before.includes(id)).map(({ id }) => id);
  places.current = { view, ids: [...before, ...added] };
  // One that an Undo brings back has its place still.
  return places.current.ids.flatMap(id => staying.find(row => row.id === id) ?? []);
}
