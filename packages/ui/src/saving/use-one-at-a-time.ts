import { useState } from 'react';
import { saveBeforeLeaving } from './last-saves.ts';
import { useRecordSave } from './record-saves.ts';
import { useSingleRun } from './use-single-run.ts';

type Submission = { preventDefault: () => void };

/**
 * Runs one request of a form at a time, and keeps the words of its refusal. In an open record, `underWay` says that it runs, and
 * whoever goes on waits for it.
 */
export function useOneAtATime(wordsOf: (error: unknown) => string, underWay?: string) {
  const { busy, run: runAlone } = useSingleRun();
  const [problem, setProblem] = useState<string | null>(null);
  useRecordSave({ isRunning: busy && underWay !== undefined, isRefused: problem !== null, words: underWay ?? '' });

  /** A key or menu item has no event to stop. */
  async function run(
    event: Submission | undefined,
    work: () => Promise<unknown>,
    onRefused?: (error: unknown) => void,
  ): Promise<void> {
    event?.preventDefault();
    const running = runAlone(async () => {
      setProblem(null);
      try {
        await work();
      } catch (error) {
        setProblem(wordsOf(error));
        onRefused?.(error);
      }
    });
    await (underWay === undefined ? running : saveBeforeLeaving(running));
  }

  return { busy, problem, setProblem, run };
}
