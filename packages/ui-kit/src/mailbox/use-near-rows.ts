import { type RefObject, useEffect, useState } from 'react';

/**
 * Returns the range of rows that are in view or close to it, as indexes. All rows have the same height, so the range follows from
 * the scroll position. An IntersectionObserver for each row would slow down every frame.
 */
export function useNearRows(list: RefObject<HTMLElement | null>, rowHeight: number): { from: number; to: number } {
  const [height, setHeight] = useState(() => innerHeight);
  /** The scroll position, in window heights. It is rounded, so that the list isn't rendered again after each short scroll. */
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
