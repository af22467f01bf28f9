import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { letterOf } from '../presses/which-key.ts';

/** Lists with at most this many rows are drawn in one step, longer lists in several steps. */
const SHORT = 50;
/** How many rows are added at a time. The browser can lay out this number between two key presses. */
const STEP = 100;
/** The pause in ms before more rows are added. During the first pause, the record that is open beside the list can load. */
const PAUSE_MS = 100;

type DrawnRows<Blank> = {
  count: number;
  drawAll: () => void;
  /**
   * A ref for the empty element that reserves the space of the rows that aren't drawn yet. They are drawn when the user scrolls
   * there.
   */
  blank: RefObject<Blank | null>;
};

/**
 * Draws long lists in steps. At least `needed` rows are always drawn. About `unasked` rows are drawn automatically, and further
 * rows only when the user scrolls or searches. Drawn rows are never removed, because that would lose the focus.
 */
export function useGradualRows<Blank extends Element>(
  total: number,
  rowHeight: number,
  needed: number,
  unasked = Number.POSITIVE_INFINITY,
): DrawnRows<Blank> {
  // The number of rows drawn so far. At first they fill 80% of the window's height, because bars and headings take up the rest.
  const [drawn, setDrawn] = useState(() => Math.ceil((innerHeight * 0.8) / rowHeight));
  const blank = useRef<Blank>(null);
  const drawAll = useCallback(() => setDrawn(Number.POSITIVE_INFINITY), []);
  const least = total <= SHORT ? total : needed;
  if (least > drawn) setDrawn(least);
  const isWhole = drawn >= total;
  const isSearched = useSearched(total > unasked);
  // `unasked` is the number of rows that are drawn without scrolling. After them, the list grows in large steps, because each
  // step takes longer if many rows are already drawn.
  const step = drawn < unasked ? STEP : unasked;
  const goesOn = drawn < unasked || isSearched;
  useEffect(() => {
    if (isWhole) return;
    // Up to `unasked` rows are drawn without scrolling. Once the whole list is drawn, `drawn` is set to at least this number,
    // even if the list is shorter. Rows that are added later then appear at once, up to this number.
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

/** Whether the user has opened the browser's own search, which finds only rows that are already drawn. */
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
