import type { RunTest } from '@orvane/application';
import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react';
import type { RunRowHandle } from './run-line.tsx';

type ReadRun = () => Promise<readonly RunTest[] | null>;

/**
 * Resets a row to the saved values if its test was changed elsewhere, unless the user is working on the row. Outdated rows can't
 * be saved.
 */
export function useRefreshUneditedRows(
  rows: readonly RunTest[] | null,
  read: ReadRun,
  handles: RefObject<ReadonlyMap<string, RunRowHandle>>,
) {
  const [readings, setReadings] = useState<ReadonlyMap<string, number>>(new Map());
  const startAfresh = useCallback(
    (labTestId: string) => setReadings(now => new Map(now).set(labTestId, (now.get(labTestId) ?? 0) + 1)),
    [],
  );
  /**
   * Like `rows`, but updated only when rows that were changed elsewhere show their new values. Don't focus a field earlier,
   * because these rows get new input fields.
   */
  const [settled, settle] = useState(rows);
  /**
   * The row that was last reset to the saved values after an action of the user. Either the user reloaded the row, or submitting
   * it failed because its test was changed elsewhere. Automatic resets aren't noted here.
   */
  const [reloaded, setReloaded] = useState<Pick<RunTest, 'labTestId'> | null>(null);

  const before = useRef<readonly RunTest[]>([]);
  useLayoutEffect(() => {
    const waited = new Set(before.current.filter(({ stage }) => stage === 'submitted').map(({ labTestId }) => labTestId));
    before.current = rows ?? [];
    for (const { labTestId, stage, latestId } of before.current) {
      const shown = handles.current.get(labTestId);
      const isSentBack = waited.has(labTestId) && stage !== 'submitted';
      if (isSentBack || (shown && shown.latestId() !== latestId && !shown.isInHand())) startAfresh(labTestId);
    }
    settle(rows);
  }, [rows, handles, startAfresh]);

  const reload = useCallback(
    async (labTestId: string) => {
      if (!(await read())) return;
      startAfresh(labTestId);
      setReloaded({ labTestId });
    },
    [read, startAfresh],
  );

  /**
   * Reloads the rows, and returns the chosen rows that another computer has changed. The chosen rows must have no unsaved values.
   */
  async function showChanged(chosen: readonly RunRowHandle[]): Promise<RunTest[]> {
    const found = await read();
    if (!found) return [];
    const held = new Map(found.map(row => [row.labTestId, row]));
    const changed = chosen.filter(({ row: { labTestId }, latestId }) => {
      const now = held.get(labTestId);
      return !now || now.split || now.latestId !== latestId();
    });
    for (const { row } of changed) startAfresh(row.labTestId);
    setReloaded(changed[0]?.row ?? null);
    return changed.map(({ row }) => row);
  }

  return { readingOf: (labTestId: string) => readings.get(labTestId) ?? 0, settled, reload, reloaded, showChanged };
}
