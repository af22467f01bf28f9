import type { RunTest } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useState } from 'react';
import { localToday } from '../../words/lab-time-zone.ts';
import { entryProblem } from '../entry/save-words.ts';

type Run = {
  rows: readonly RunTest[];
  /** The lab's day as it was asked for. */
  readOn: string;
};

/** The run of one catalog test. Every answer shows, since rows may wait for it; what is typed stays in them. */
export function useRun(api: Pick<Bridge, 'run'>, testId: string) {
  const [run, setRun] = useState<Run | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  // As drawn: a row is found in the grid by its place.
  const drawn = useLatest(run);

  const read = useCallback(async (): Promise<readonly RunTest[] | null> => {
    const readOn = localToday();
    try {
      const rows = await api.run(testId);
      setRun({ rows, readOn });
      return rows;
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
    if (!drawn.current) return [];
    const { rows, readOn } = drawn.current;
    return readOn === localToday() ? rows : rows.map(row => ({ ...row, day: row.day ?? readOn }));
  }, [drawn]);

  return { rows: run?.rows ?? null, rowsByDay, problem, setProblem, read };
}
