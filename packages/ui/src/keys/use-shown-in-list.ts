import { type RefObject, useEffect, useRef } from 'react';

/** Scrolls a list to the row that the keys have moved to. */
export function useShownInList<Row extends HTMLElement>(highlighted: boolean): RefObject<Row | null> {
  const row = useRef<Row>(null);
  useEffect(() => {
    if (highlighted) row.current?.scrollIntoView({ block: 'nearest' });
  }, [highlighted]);
  return row;
}
