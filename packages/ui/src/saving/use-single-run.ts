import { useCallback, useRef, useState } from 'react';
import { type SaveDetails, useRegisterSaves } from './running-saves.ts';

/**
 * Returns a function that runs one task at a time. Calls made while a task is running are ignored. If the user leaves, the program
 * first waits for the task. Pass null as `save` if the task saves nothing.
 */
export function useRunAlone(save: SaveDetails | null = {}) {
  const isRunning = useRef(false);
  const follow = useRegisterSaves(save ?? {});
  const isSave = save !== null;
  return useCallback(
    async (work: () => Promise<unknown>): Promise<void> => {
      if (isRunning.current) return;
      isRunning.current = true;
      const task = work().finally(() => {
        isRunning.current = false;
      });
      await (isSave ? follow(task) : task);
    },
    [follow, isSave],
  );
}

/** Like `useRunAlone`, but also tells whether a task is running, for example to disable a button. */
export function useSingleRun(save?: SaveDetails | null) {
  const [busy, setBusy] = useState(false);
  const runAlone = useRunAlone(save);
  const run = useCallback(
    (work: () => Promise<unknown>) =>
      runAlone(() => {
        setBusy(true);
        return work().finally(() => setBusy(false));
      }),
    [runAlone],
  );
  return { busy, run };
}
