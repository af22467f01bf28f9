import { useRef, useState } from 'react';
import { useRegisterSaves } from '../saving/running-saves.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { problemText } from './office-problems.ts';

type Options = {
  send: (id: string, active: boolean) => Promise<unknown>;
  reload: () => Promise<unknown>;
  noteFailure: (error: unknown) => void;
  onProblem: (words: string | null) => void;
  problems: RefusalWords;
};

export type ActiveSwitch = {
  run: (id: string, active: boolean, canUndo: boolean) => Promise<void>;
  /** `run` activates the record that was just deactivated. `undo` is null if there is nothing to undo. */
  undo: { run: () => void; dismiss: () => void } | null;
  /**
   * Set after a record was activated or deactivated, or its "Undo" notice was closed. The record's row then gets the focus if no
   * other element has it.
   */
  settled: { id: string } | null;
};

/** Activates and deactivates records. Several requests can run at the same time, but only one for each record. */
export function useActiveSwitch({ send, reload, noteFailure, onProblem, problems }: Options): ActiveSwitch {
  const [undoable, setUndoable] = useState<string | null>(null);
  const [settled, setSettled] = useState<{ id: string } | null>(null);
  const [isRefused, setRefused] = useState(false);
  const follow = useRegisterSaves({ belongsTo: 'screen', isRefused });
  const running = useRef(new Set<string>());
  const pressedLast = useRef<string>(null);

  async function change(id: string, active: boolean, canUndo: boolean) {
    if (running.current.has(id)) return;
    running.current.add(id);
    pressedLast.current = id;
    onProblem(null);
    setRefused(false);
    setUndoable(null);
    try {
      await send(id, active);
      if (canUndo && pressedLast.current === id) setUndoable(id);
      reload().then(() => setSettled({ id }));
    } catch (error) {
      onProblem(problemText(error, problems));
      setRefused(true);
      noteFailure(error);
      setSettled({ id });
    } finally {
      running.current.delete(id);
    }
  }

  const run: ActiveSwitch['run'] = (...args) => follow(change(...args));

  function dismiss(id: string) {
    setUndoable(null);
    setSettled({ id });
  }

  return {
    run,
    undo: undoable === null ? null : { run: () => run(undoable, true, false), dismiss: () => dismiss(undoable) },
    settled,
  };
}
