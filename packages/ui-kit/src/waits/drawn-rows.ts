import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';

/** A list no longer than the page of a table is drawn at once. */
const SHORT = 50;
/** Few enough to be laid out between two keys. */
const STEP = 100;
/** What the first rows opened is read and drawn meanwhile. */
const PAUSE_MS = 100;

type DrawnRows<Blank> = {
  count: number;
  drawAll: () => void;
  /** For the element that keeps the room of the others: where it is scrolled into view, its rows come at once. */
  blank: RefObject<Blank | null>;
};

/**
 * How many rows of a list are drawn: a long one opens with those that fill the window or are `needed`, and gets the others step
 * by step. None goes again: it would take the focus and the scrolled place along.
 */
export function useDrawnRows<Blank extends Element>(total: number, rowHeight: number, needed: number): DrawnRows<Blank> {
  // Those that fill the window: bars and headings take the rest of its height.
  const [drawn, setDrawn] = useState(() => Math.ceil((innerHeight * 0.8) / rowHeight));
  const blank = useRef<Blank>(null);
  const drawAll = useCallback(() => setDrawn(Number.POSITIVE_INFINITY), []);
  const least = total <= SHORT ? total : needed;
  if (least > drawn) setDrawn(least);
  const isWhole = drawn >= total;
  useEffect(() => {
    if (isWhole) return;
    // Once whole it stays so, whatever is read later.
    const drawTo = (count: number) => setDrawn(count < total ? count : Number.POSITIVE_INFINITY);
    const timer = setTimeout(() => drawTo(drawn + STEP), PAUSE_MS);
    if (!blank.current || !('IntersectionObserver' in window)) return () => clearTimeout(timer);
    const observer = new IntersectionObserver(changes => {
      const seen = changes.at(-1);
      if (!seen?.isIntersecting) return;
      drawTo(drawn + Math.ceil((seen.intersectionRect.bottom - seen.boundingClientRect.top) / rowHeight) + STEP);
    });
    observer.observe(blank.current);
    return () => {
      clearTimeout(timer);
      observer.disconnect();
    };
  }, [isWhole, drawn, total, rowHeight]);
  return { count: Math.min(drawn, total), drawAll, blank };
}
