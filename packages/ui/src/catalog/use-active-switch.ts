/*
 * Sends the on or off change of a catalog record through `send`, and offers an undo where the
 * caller allows one. The work runs inside `useSingleRun`, and the undo calls the same `run`, so it
 * goes the same way as a normal switch. A failure is shown and noted, and ends the run without an
 * undo or a reload.
 */
import { useState } from 'react';
import { problemText } from '../records/problems.ts';
import { useSingleRun } from '../saving/use-single-run.ts';
import { TESTS_PROBLEMS } from './catalog-problems.ts';

type Options = {
  send: (id: string, active: boolean) => Promise<unknown>;
  reload: () => Promise<unknown>;
  noteFailure: (error: unknown) => void;
  onProblem: (words: string | null) => void;
};

type ActiveSwitch = {
  run: (id: string, active: boolean, canUndo: boolean) => Promise<void>;
  /** Turns on again what was turned off last. */
  undo: { run: () => void; dismiss: () => void } | null;
};

/** Turns records of the catalog off and on, one at a time. */
export function useActiveSwitch({ send, reload, noteFailure, onProblem }: Options): ActiveSwitch {
  const [undoable, setUndoable] = useState<string | null>(null);
  const { run: runAlone } = useSingleRun();

  const run = (id: string, active: boolean, canUndo: boolean) =>
    runAlone(async () => {
      onProblem(null);
      // The earlier undo goes before the request, so it can't be pressed for a record switched
      // before this one.
      setUndoable(null);
      try {
        await send(id, active);
      } catch (error) {
        onProblem(problemText(error, TESTS_PROBLEMS));
        return noteFailure(error);
      }
      // The undo passes `canUndo` as false, so undoing doesn't offer another undo.
      if (canUndo) setUndoable(id);
      reload();
    });

  return {
    run,
    undo: undoable === null ? null : { run: () => run(undoable, true, false), dismiss: () => setUndoable(null) },
  };
}
