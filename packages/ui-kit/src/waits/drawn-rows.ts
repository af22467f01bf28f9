import { useCallback, useEffect, useState } from 'react';

/** Few enough to be laid out between two keys. */
const STEP = 100;
/** What the first rows opened is read and drawn meanwhile. */
const PAUSE_MS = 100;

type DrawnRows = {
  /** Those that fill the window. */
  first: number;
  count: number;
  drawAll: () => void;
};

/** How many rows of a list are drawn: a long one opens with those that fill the window, and gets the others step by step. */
export function useDrawnRows(total: number, rowHeight: number): DrawnRows {
  // Bars and headings take the rest of its height.
  const [first] = useState(() => Math.ceil((innerHeight * 0.8) / rowHeight));
  const [drawn, setDrawn] = useState(first);
  const isWhole = drawn >= total;
  useEffect(() => {
    if (isWhole) return;
    // Once whole it stays so, whatever is read later.
    const next = drawn + STEP < total ? drawn + STEP : Number.POSITIVE_INFINITY;
    const timer = setTimeout(() => setDrawn(next), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [isWhole, drawn, total]);
  return { first, count: Math.min(drawn, total), drawAll: useCallback(() => setDrawn(Number.POSITIVE_INFINITY), []) };
}
