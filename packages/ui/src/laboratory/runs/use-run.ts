import type { RunTest } from '@orvane/application';
import { useCallback, useLayoutEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { entryProblem } from '../entry/save-words.ts';

/** The run of one catalog test. Every answer shows, since rows may wait for it; what is typed stays in them. */
export function useRun(api: Pick<Bridge, 'run'>, testId: string) {
  const [rows, setRows] = useState<readonly RunTest[] | null>(null);
  const [problem, setProblem] = useState<string | null>(null);

  const read = useCallback(async (): Promise<readonly RunTest[] | null> => {
    try {
      const found = await api.run(testId);
      setRows(found);
      return found;
    } catch (error) {
      setProblem(entryProblem(error));
      return null;
    }
  }, [api, testId]);
  // Asked before the list beside it is drawn.
  useLayoutEffect(() => {
    read();
  }, [read]);

  return { rows, problem, setProblem, read };
}
