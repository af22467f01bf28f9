import { useCallback, useRef, useState } from 'react';

/** Runs one task at a time. Calls made while a task is running are ignored. */
export function useSingleRun() {
  // A ref, because a second Enter can come before the next render. The `busy` state is only for display.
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
