import { useState } from 'react';
import type { SaveDetails } from './running-saves.ts';
import { useSingleRun } from './use-single-run.ts';

type Submission = { preventDefault: () => void };

/**
 * Runs one request at a time and stores its error message. If the user leaves, the program first waits for the request. Pass null
 * as `save` if the request saves nothing.
 */
export function useOneAtATime(wordsOf: (error: unknown) => string, save: SaveDetails | null = {}) {
  const [problem, setProblem] = useState<string | null>(null);
  const { busy, run: runAlone } = useSingleRun(save && { ...save, isRefused: problem !== null });

  /** `event` is the form's submit event. It is undefined for shortcut keys and menu items. */
  async function run(
    event: Submission | undefined,
    work: () => Promise<unknown>,
    onRefused?: (error: unknown) => void,
  ): Promise<void> {
    event?.preventDefault();
    await runAlone(async () => {
      setProblem(null);
      try {
        await work();
      } catch (error) {
        setProblem(wordsOf(error));
        onRefused?.(error);
      }
    });
  }

  return { busy, problem, setProblem, run };
}
