import { useCallback, useRef, useState } from 'react';
import { type SaveDetails, useRegisterSaves } from './running-saves.ts';

/**
 * Runs one task at a time. Calls made while a task is running are ignored. If the user leaves, the program first waits for the
 * task. Pass null as `save` if the task saves nothing.
 */
export function useSingleRun(save: SaveDetails | null = {}) {
  // A ref, because a second Enter can come before the next render. The `busy` state is only for display.
  const running = useRef(false);
  const [busy, setBusy] = useState(false);
  const follow = useRegisterSaves(save ?? {});
  const isSave = save !== null;

  const run = useCallback(
    async (work: () => Promise<unknown>): Promise<void> => {
      if (running.current) return;
      running.current = true;
      setBusy(true);
      const task = work().finally(() => {
        running.current = false;
        setBusy(false);
      });
      await (isSave ? follow(task) : task);
    },
    [follow, isSave],
  );

  return { busy, run };
}
