import { useState } from 'react';

type Step = 1 | -1;

export type RowSteps = {
  /** Whether ↑ or ↓ was pressed for the current query. */
  isMoved: boolean;
  take: (step: Step) => void;
  /**
   * Returns the index of the selected row. It starts at `from`, by default 0, and each press of ↑ or ↓ moves it by one row. It
   * stops at the first and the last row.
   */
  lead: (rowCount: number, from?: number) => number;
  /**
   * Forgets all presses of ↑ and ↓ so far. Call this when the selected row becomes the new starting point. Otherwise, the same
   * presses would move the selection again.
   */
  forget: () => void;
};

/** Remembers the presses of ↑ and ↓ in a search, so that they also work before the results have loaded. */
export function useArrowPressCounter(query: string): RowSteps {
  const [{ query: pressedIn, steps }, setPressed] = useState<{ query: string; steps: readonly Step[] }>({ query, steps: [] });
  const forget = () => setPressed({ query, steps: [] });
  // A new query has other results, so the presses of ↑ and ↓ for the old query are forgotten.
  if (pressedIn !== query) forget();
  return {
    isMoved: steps.length > 0,
    take: step => setPressed(({ query, steps }) => ({ query, steps: [...steps, step] })),
    lead: (rowCount, from = 0) => steps.reduce((at, step) => Math.max(0, Math.min(at + step, rowCount - 1)), from),
    forget: () => {
      if (steps.length > 0) forget();
    },
  };
}
