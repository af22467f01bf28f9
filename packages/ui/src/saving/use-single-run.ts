import { useCallback, useRef, useState } from 'react';

/** Runs one piece of work at a time: a press while an earlier one runs does nothing. */
export function useSingleRun() {
  // The mark itself: a second Enter can come before anything is drawn again. The state only draws it.
  const running = useRef(false);
  const [busy, setBusy] = useState(false);

  const run = useCallback(async (work: () => Promise<unknown>): Promise<void> => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await work();
    } finally {
      running.current = false;
      setBusy(false);
    }
  }, []);

  return { busy, run };
}
