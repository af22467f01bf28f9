import { useState } from 'react';
import { useSingleRun } from './use-single-run.ts';

type Submission = { preventDefault: () => void };

/** Runs one request of a form at a time, and keeps the words of its refusal. */
export function useOneAtATime(wordsOf: (error: unknown) => string) {
  const { busy, run: runAlone } = useSingleRun();
  const [problem, setProblem] = useState<string | null>(null);

  /** A key or menu item has no event to stop. */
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
