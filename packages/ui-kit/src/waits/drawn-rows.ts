import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { letterOf } from '../presses/which-key.ts';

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
 * by step. None goes again: it would take the focus and the scrolled place along. Past `unasked` they come only as they are
 * scrolled to, or once the browser's own search is opened, which finds no others.
 */
export function useDrawnRows<Blank extends Element>(
  total: number,
  rowHeight: number,
  needed: number,
  unasked = Number.POSITIVE_INFINITY,
): DrawnRows<Blank> {
  // Those that fill the window: bars and headings take the rest of its height.
  const [drawn, setDrawn] = useState(() => Math.ceil((innerHeight * 0.8) / rowHeight));
  const blank = useRef<Blank>(null);
  const drawAll = useCallback(() => setDrawn(Number.POSITIVE_INFINITY), []);
  const least = total <= SHORT ? total : needed;
  if (least > drawn) setDrawn(least);
  const isWhole = drawn >= total;
  const isSearched = useSearched(total > unasked);
  // The more there are, the longer a step takes, so that few are best.
  const step = drawn < unasked ? STEP : unasked;
  const goesOn = drawn < unasked || isSearched;
  useEffect(() => {
    if (isWhole) return;
    // Once whole it stays so, whatever is read later; but for a year after a day.
    const drawTo = (count: number) => setDrawn(count < total ? count : Math.max(total, unasked));
    const timer = goesOn ? setTimeout(() => drawTo(drawn + step), PAUSE_MS) : undefined;
    if (!blank.current || !('IntersectionObserver' in window)) return () => clearTimeout(timer);
    const observer = new IntersectionObserver(changes => {
      const seen = changes.at(-1);
      if (!seen?.isIntersecting) return;
      drawTo(drawn + Math.ceil((seen.intersectionRect.bottom - seen.boundingClientRect.top) / rowHeight) + step);
    });
    observer.observe(blank.current);
    return () => {
      clearTimeout(timer);
      observer.disconnect();
    };
  }, [isWhole, goesOn, step, drawn, total, rowHeight, unasked]);
  return { count: Math.min(drawn, total), drawAll, blank };
}

/** Whether the browser's own search was opened by its keys. */
function useSearched(isWatched: boolean): boolean {
  const [isSearched, setSearched] = useState(false);
  useEffect(() => {
    if (!isWatched) return;
    const hear = (event: KeyboardEvent) => {
      const withCtrl = (event.ctrlKey || event.metaKey) && letterOf(event);
      if (event.key === 'F3' || withCtrl === 'f' || withCtrl === 'g') setSearched(true);
    };
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, [isWatched]);
  return isSearched;
}
