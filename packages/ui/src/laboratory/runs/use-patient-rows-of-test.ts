import type { RunTest } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useState } from 'react';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { entryProblem } from '../entry/save-words.ts';

type Run = {
  rows: readonly RunTest[];
  /** The date on which the rows were requested, in the lab's time zone. */
  readOn: string;
};

/**
 * Loads the rows of the grid, one for each patient with this test. Each response is shown, even if a newer request is running,
 * because a row may be waiting for its new values.
 */
export function usePatientRowsOfTest(api: Pick<Bridge, 'run'>, testId: string) {
  const [run, setRun] = useState<Run | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  // A ref to the rows that the grid shows now. The grid finds a row by its position, so outdated rows could give the wrong
  // patient.
  const drawn = useLatest(run);

  const read = useCallback(async (): Promise<readonly RunTest[] | null> => {
    const readOn = currentLabDay();
    try {
      const rows = await api.run(testId);
      setRun({ rows, readOn });
      return rows;
    } catch (error) {
      setProblem(entryProblem(error));
      return null;
    }
  }, [api, testId]);
  // A layout effect sends the request before the page is painted, so that the response arrives sooner.
  useLayoutEffect(() => {
    read();
  }, [read]);

  /** In a row, an undefined `day` means today. After midnight, it is replaced by the date on which the rows were loaded. */
  const rowsByDay = useCallback(() => {
    if (!drawn.current) return [];
    const { rows, readOn } = drawn.current;
    return readOn === currentLabDay() ? rows : rows.map(row => ({ ...row, day: row.day ?? readOn }));
  }, [drawn]);

  return { rows: run?.rows ?? null, rowsByDay, problem, setProblem, read };
}
