/*
 * Scrolls a row into view once it is highlighted; `nearest` leaves a fully visible row where it
 * is.
 */
import { type RefObject, useEffect, useRef } from 'react';

export function useScrollIntoViewWhen<Row extends HTMLElement>(highlighted: boolean): RefObject<Row | null> {
  const row = useRef<Row>(null);
  useEffect(() => {
    if (highlighted) row.current?.scrollIntoView({ block: 'nearest' });
  }, [highlighted]);
  return row;
}
