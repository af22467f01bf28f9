import { type RefObject, useEffect, useState } from 'react';

/**
 * The rows in view and those near to it, by their places in the list. They are of one height, so how far it is scrolled tells: the
 * engine's own watch over each row would slow every frame of the whole page.
 */
export function useNearRows(list: RefObject<HTMLElement | null>, rowHeight: number): { from: number; to: number } {
  const [height, setHeight] = useState(() => innerHeight);
  /** How many such heights the list is scrolled by, rounded, so that few scrolls draw it again. */
  const [at, setAt] = useState(0);
  useEffect(() => {
    const { current } = list;
    const note = () => {
      setHeight(innerHeight);
      setAt(Math.round((current?.scrollTop ?? 0) / innerHeight));
    };
    current?.addEventListener('scroll', note, { passive: true });
    window.addEventListener('resize', note);
    return () => {
      current?.removeEventListener('scroll', note);
      window.removeEventListener('resize', note);
    };
  }, [list]);
  const rowAt = (heights: number) => Math.max(0, Math.ceil((heights * height) / rowHeight));
  return { from: rowAt(at - 1), to: rowAt(at + 2) };
}
