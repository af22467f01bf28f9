import { useState } from 'react';
import { useRegisterRecordSave } from './record-saves.ts';
import { useSingleRun } from './use-single-run.ts';
import { delayLockAndReloadFor } from './wait-briefly-for-running-saves.ts';

type Submission = { preventDefault: () => void };

/**
 * Runs one request at a time and stores its error message. `underWay` is a message such as "Still cancelling the invoice." If it
 * is given, actions such as opening another record wait for the request. If they wait too long, the message is shown.
 */
export function useOneAtATime(wordsOf: (error: unknown) => string, underWay?: string) {
  const { busy, run: runAlone } = useSingleRun();
  const [problem, setProblem] = useState<string | null>(null);
  useRegisterRecordSave({ isRunning: busy && underWay !== undefined, isRefused: problem !== null, words: underWay ?? '' });

  /** `event` is the form's submit event. It is undefined for shortcut keys and menu items. */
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
    await (underWay === undefined ? running : delayLockAndReloadFor(running));
  }

  return { busy, problem, setProblem, run };
}
