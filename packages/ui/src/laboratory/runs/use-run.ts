import type { RunTest } from '@orvane/application';
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { localToday } from '../../words/lab-time-zone.ts';
import { entryProblem } from '../entry/save-words.ts';

/** The run of one catalog test. Every answer shows, since rows may wait for it; what is typed stays in them. */
export function useRun(api: Pick<Bridge, 'run'>, testId: string) {
  const [rows, setRows] = useState<readonly RunTest[] | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const latest = useRef<{ rows: readonly RunTest[]; readOn: string }>({ rows: [], readOn: '' });

  const read = useCallback(async (): Promise<readonly RunTest[] | null> => {
    const readOn = localToday();
    try {
      const found = await api.run(testId);
      latest.current = { rows: found, readOn };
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

  /** The rows by their days as of now: in a run left open past midnight, what was today's is yesterday's. */
  const rowsByDay = useCallback(() => {
    const { rows, readOn } = latest.current;
    return readOn === localToday() ? rows : rows.map(row => ({ ...row, day: row.day ?? readOn }));
  }, []);

  return { rows, rowsByDay, problem, setProblem, read };
}
