import type { CatalogTest } from '@orvane/contracts';
import { useState } from 'react';
import { useListSelectionAndForm } from '../../records/use-list-selection-and-form.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { type AddMode, useAddPaneState } from './use-add-pane-state.ts';

type Options = {
  shell: { reportDraft: ReportDraft };
  tests: readonly CatalogTest[];
  listed: readonly CatalogTest[];
  search: string;
  /** The id of the test with which the screen was opened. */
  startId: string | undefined;
  reload: () => Promise<unknown>;
  /** Called when the user opens another test, or the pane that adds one. */
  onMove: () => void;
};

const named = (tests: readonly CatalogTest[]) => tests.map(({ id, content: { name } }) => ({ id, name }));

/** Manages what is open beside the list of tests: a test, or the pane that adds one. */
export function useOpenTest({ tests, listed, onMove, ...options }: Options) {
  const adding = useAddPaneState();
  const restart = useRestart();
  const records = useListSelectionAndForm({
    ...options,
    all: named(tests),
    listed: named(listed),
    onMove() {
      adding.start();
      restart.forget();
      onMove();
    },
  });
  const isAdding = records.pane !== undefined && records.openId === null;

  return {
    ...records,
    addState: adding,
    restart,
    /** Whether the pane shows the search in the master catalog, and not a test's form. */
    isSeeking: isAdding && adding.mode === 'From the master catalog',
    changeMode: (mode: AddMode) => records.guard(() => adding.set({ mode, offer: null })),
  };
}

export type OpenedTest = ReturnType<typeof useOpenTest>;

/** Restarts the test's editor by changing `round`, a part of its `key`. The new editor shows `words` as a message. */
function useRestart() {
  const [state, setState] = useState<{ round: number; words: string | null }>({ round: 0, words: null });
  return {
    ...state,
    now: (words: string | null) => setState(({ round }) => ({ round: round + 1, words })),
    forget: () => setState(now => ({ ...now, words: null })),
  };
}
