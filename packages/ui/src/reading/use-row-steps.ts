import { useState } from 'react';

type Step = 1 | -1;

export type RowSteps = {
  /** Whether any were pressed for this query. */
  isMoved: boolean;
  take: (step: Step) => void;
  /** Where they lead among so many rows, no further than the first and the last. */
  lead: (rowCount: number, from?: number) => number;
  /** For a list that moves its highlight itself once it is there. */
  forget: () => void;
};

/** ↑ and ↓ on what is found for a query. They count from the moment they are pressed, also before the rows are there. */
export function useRowSteps(query: string): RowSteps {
  const [{ query: pressedIn, steps }, setPressed] = useState<{ query: string; steps: readonly Step[] }>({ query, steps: [] });
  const forget = () => setPressed({ query, steps: [] });
  // While drawing, so that a query typed once more begins at the first row too.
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
