import type { RunTest } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { entryProblem } from '../entry/save-words.ts';

type Run = {
  rows: readonly RunTest[];
  /** The date on which the rows were requested, in the lab's time zone. */
  readOn: string;
  /** Today's tests whose sample isn't collected. They have no row. */
  notCollected: readonly RunTest[];
};

/**
 * Adds rows for samples that were collected after the grid was loaded. They appear below the others, which stay as they are.
 * Returns false if the rows couldn't be loaded, if a newer request has started, or if `isWanted` returns false once the rows are
 * loaded.
 */
export type AddNewRows = (isWanted?: () => boolean) => Promise<boolean>;

/** In a row, an undefined `day` means today. After midnight, it is replaced by the date on which the rows were loaded. */
const datedRows = ({ rows, readOn }: Pick<Run, 'rows' | 'readOn'>, today: string): readonly RunTest[] =>
  readOn === today ? rows : rows.map(row => ({ ...row, day: row.day ?? readOn }));

/** Returns the rows in the order in which the grid shows them already. New rows come last. */
function keepOrder(rows: readonly RunTest[], shown: readonly RunTest[]): readonly RunTest[] {
  const places = new Map(shown.map(({ labTestId }, place) => [labTestId, place]));
  const placeOf = ({ labTestId }: RunTest) => places.get(labTestId) ?? shown.length;
  return rows.toSorted((one, other) => placeOf(one) - placeOf(other));
}

async function loadRun(api: Pick<Bridge, 'run'>, testId: string): Promise<Pick<Run, 'rows' | 'notCollected'>> {
  const tests = await api.run(testId);
  return {
    rows: tests.filter(({ stage }) => stage !== 'waiting'),
    notCollected: tests.filter(({ stage }) => stage === 'waiting'),
  };
}

/**
 * Returns the tests without a sample that have no row. If a sample was rejected after its row had been loaded, the row is still
 * shown.
 */
function findNotListed({ rows, notCollected }: Run): readonly RunTest[] {
  const shown = new Set(rows.map(({ labTestId }) => labTestId));
  return notCollected.filter(({ labTestId }) => !shown.has(labTestId));
}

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
  const begin = useNewestRequest();

  const read = useCallback(async (): Promise<readonly RunTest[] | null> => {
    const readOn = currentLabDay();
    begin();
    try {
      const { rows, notCollected } = await loadRun(api, testId);
      setRun(shown => ({ rows: keepOrder(rows, shown?.rows ?? []), readOn, notCollected }));
      return rows;
    } catch (error) {
      setProblem(entryProblem(error));
      return null;
    }
  }, [api, testId, begin]);
  // A layout effect sends the request before the page is painted, so that the response arrives sooner.
  useLayoutEffect(() => {
    read();
  }, [read]);

  const addNewRows: AddNewRows = useCallback(
    async (isWanted = () => true) => {
      const readOn = currentLabDay();
      const isNewest = begin();
      const found = await loadRun(api, testId).catch(() => null);
      if (!found || !isNewest() || !isWanted()) return false;
      // If the grid couldn't be loaded before, it appears now.
      if (!drawn.current) setProblem(null);
      const shown = new Set(drawn.current?.rows.map(({ labTestId }) => labTestId));
      const { notCollected } = found;
      const added = found.rows.filter(({ labTestId }) => !shown.has(labTestId));
      // The caller may look for a new row at once, so the rows are drawn before this function returns.
      if (added.length > 0)
        flushSync(() => setRun(run => ({ rows: [...(run ? datedRows(run, readOn) : []), ...added], readOn, notCollected })));
      else setRun(run => run && { ...run, notCollected });
      return true;
    },
    [api, testId, begin, drawn],
  );

  const rowsByDay = useCallback(() => (drawn.current ? datedRows(drawn.current, currentLabDay()) : []), [drawn]);

  const notListed = useMemo(() => (run ? findNotListed(run) : []), [run]);

  return { rows: run?.rows ?? null, rowsByDay, notListed, problem, setProblem, read, addNewRows };
}
