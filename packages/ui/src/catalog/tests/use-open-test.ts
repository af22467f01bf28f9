import type { CatalogTest } from '@orvane/contracts';
import { useState } from 'react';
import { useRecordList } from '../../records/use-record-list.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { type AddMode, useAdding } from './use-adding.ts';

type Options = {
  shell: { reportDraft: ReportDraft };
  tests: readonly CatalogTest[];
  listed: readonly CatalogTest[];
  search: string;
  /** The test that the screen was opened for. */
  startId: string | undefined;
  reload: () => Promise<unknown>;
  /** Another test was asked for, or the pane that adds one. */
  onMove: () => void;
};

const named = (tests: readonly CatalogTest[]) => tests.map(({ id, content: { name } }) => ({ id, name }));

/** What stands open beside the list of tests: one of them, or the pane that adds one. */
export function useOpenTest({ tests, listed, onMove, ...options }: Options) {
  const adding = useAdding();
  const restart = useRestart();
  const records = useRecordList({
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
    /** Looks through the master catalog, where there is no form yet. */
    isSeeking: isAdding && adding.mode === 'From the master catalog',
    changeMode: (mode: AddMode) => records.guard(() => adding.set({ mode, offer: null })),
  };
}

export type OpenedTest = ReturnType<typeof useOpenTest>;

/** The editor starts afresh on the same test after a review, at times with words that it shows again. */
function useRestart() {
  const [state, setState] = useState<{ round: number; words: string | null }>({ round: 0, words: null });
  return {
    ...state,
    now: (words: string | null) => setState(({ round }) => ({ round: round + 1, words })),
    forget: () => setState(now => ({ ...now, words: null })),
  };
}
