import type { RunTest } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { type RefObject, useCallback, useLayoutEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { entryProblem } from '../entry/save-words.ts';
import type { RunRowHandle } from './run-line.tsx';

/** A row of the grid. `resets` counts how often the row was reset to the saved values. Its React key must contain this number. */
type RunRow = RunTest & { resets: number };

type Run = {
  rows: readonly RunRow[];
  /** The date on which the rows were loaded, in the lab's time zone. Rows of this date are shown without it. */
  loadedOn: string;
  /** Today's tests that have no row, because their sample isn't collected. */
  notListed: readonly RunTest[];
};

const NO_ROWS: readonly RunRow[] = [];

const hasSample = ({ stage }: RunTest) => stage !== 'waiting';

/** Removes the date from today's rows. In the response of `api.run`, they have none either. */
const hideToday = (rows: readonly RunRow[], today: string): readonly RunRow[] =>
  rows.map(row => (row.day === today ? { ...row, day: undefined } : row));

/** Whether another computer has changed the test that a row shows, or had changed it when the row was last saved. */
const isChanged = ({ row, isStopped, latestId }: RunRowHandle, saved: RunTest | undefined) =>
  isStopped || saved?.latestId !== latestId() || saved.split !== row.split;

/**
 * Adds rows for the tests that have none yet, below the others. If there are none to add, returns the same array of rows. Otherwise,
 * the whole grid would be rendered again after each sync.
 */
function addRows(rows: readonly RunRow[], tests: readonly RunTest[]): Run {
  const shown = new Set(rows.map(({ labTestId }) => labTestId));
  const others = tests.filter(({ labTestId }) => !shown.has(labTestId));
  const added = others.filter(hasSample).map(test => ({ ...test, resets: 0 }));
  return {
    loadedOn: currentLabDay(),
    rows: added.length > 0 ? [...rows, ...added] : rows,
    notListed: others.filter(test => !hasSample(test)),
  };
}

/**
 * Adds rows for samples that were collected after the grid was loaded. They appear below the others, which stay as they are.
 * Returns false if the rows couldn't be loaded, or if `isWanted` returns false once they are loaded.
 */
export type AddNewRows = (isWanted?: () => boolean) => Promise<boolean>;

/** Loads the rows of the grid, one for each patient with this test. `handles` contains the rows that are shown, by their ids. */
export function usePatientRowsOfTest(
  api: Pick<Bridge, 'run'>,
  testId: string,
  handles: RefObject<ReadonlyMap<string, RunRowHandle>>,
) {
  const [run, setRun] = useState<Run | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  /**
   * The row that was last reset by the user's own action: "Reload this row", or a submit after another computer had changed the test.
   */
  const [reloaded, setReloaded] = useState<RunTest | null>(null);

  const { rows: datedRows = null, loadedOn = '' } = run ?? {};
  const rows = useMemo(() => datedRows && hideToday(datedRows, loadedOn), [datedRows, loadedOn]);
  const latest = useLatest(run);

  const load = useCallback(async (): Promise<readonly RunTest[]> => {
    const today = currentLabDay();
    const tests = await api.run(testId);
    return tests.map(test => ({ ...test, day: test.day ?? today }));
  }, [api, testId]);

  /**
   * Loads all rows again. Rows whose test was changed elsewhere are reset to the saved values, because outdated rows can't be saved.
   * If the user is working on such a row, it is only reset if its id is in `asked`. Returns the changed rows of `asked`.
   */
  const read = useCallback(
    async (...asked: string[]): Promise<readonly RunTest[]> => {
      try {
        const tests = await load();
        const saved = new Map(tests.filter(hasSample).map(test => [test.labTestId, test]));
        const changed = [...handles.current.values()].filter(shown => isChanged(shown, saved.get(shown.row.labTestId)));
        const changedAsked = changed.filter(({ row }) => asked.includes(row.labTestId));
        const unused = changed.filter(({ row, isInHand }) => !isInHand(saved.get(row.labTestId)));
        const toReset = new Set([...changedAsked, ...unused].map(({ row }) => row.labTestId));
        function update({ labTestId, resets }: RunRow): RunRow | [] {
          const now = saved.get(labTestId);
          return now ? { ...now, resets: toReset.has(labTestId) ? resets + 1 : resets } : [];
        }
        setRun(run => addRows((run?.rows ?? NO_ROWS).flatMap(update), tests));
        if (changedAsked[0]) setReloaded(changedAsked[0].row);
        return changedAsked.map(({ row }) => row);
      } catch (error) {
        setProblem(entryProblem(error));
        return [];
      }
    },
    [load, handles],
  );
  // A layout effect sends the request before the page is painted, so that the response arrives sooner.
  useLayoutEffect(() => {
    read();
  }, [read]);

  const addNewRows: AddNewRows = useCallback(
    async (isWanted = () => true) => {
      const tests = await load().catch(() => null);
      if (!tests || !isWanted()) return false;
      // If the grid couldn't be loaded before, it appears now.
      if (!latest.current) setProblem(null);
      // The caller may look for a new row at once, so the rows are drawn before this function returns.
      flushSync(() => setRun(run => addRows(run?.rows ?? NO_ROWS, tests)));
      return true;
    },
    [load, latest],
  );

  return {
    rows,
    /**
     * Returns the rows that the grid shows now. Callers find a row by its position, so outdated rows could lead to the wrong patient.
     * After midnight, yesterday's rows have a date here, but the grid shows it only once rows are loaded again.
     */
    getRows: useCallback(() => hideToday(latest.current?.rows ?? NO_ROWS, currentLabDay()), [latest]),
    notListed: run?.notListed ?? NO_ROWS,
    problem,
    setProblem,
    read,
    addNewRows,
    reloaded,
  };
}
