import { useCallback, useRef, useState } from 'react';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useLeaveGuard } from '../../saving/use-leave-guard.tsx';
import { type AddMode, useAdding } from './use-adding.ts';

/** In the place of a test's id, while one is added. */
const ADD = 'add';

type Options = {
  shell: { reportDraft: ReportDraft };
  /** The test that the screen was opened for. */
  startId: string | undefined;
  /** Open until one is chosen. */
  firstId: string | null;
  onChoose: () => void;
};

/** What stands open beside the list of tests: one of them, or the pane that adds one. */
export function useOpenTest({ shell, startId, firstId, onChoose }: Options) {
  const [pane, setPane] = useState<string | null>(startId ?? null);
  // Its form stays as it was typed, and the list shows where the new test stands.
  const [madeId, setMadeId] = useState<string | null>(null);
  const isAdding = pane === ADD;
  const testId = isAdding ? null : (pane ?? firstId);
  const { onDraft, guard, dialog } = useLeaveGuard(shell);
  const adding = useAdding();
  const restart = useRestart();
  // The person may have gone on before an answer comes: what is open by then must not close under their hands.
  const latest = useRef({ isAdding, testId, offer: adding.offer });
  latest.current = { isAdding, testId, offer: adding.offer };
  const stay = useCallback(() => setPane(now => now ?? latest.current.testId), []);
  const onTestDraft = useCallback(
    (hasTyping: boolean) => {
      if (hasTyping) stay();
      onDraft(hasTyping);
    },
    [onDraft, stay],
  );

  function choose(id: string | null) {
    setMadeId(null);
    restart.forget();
    onChoose();
    setPane(id);
  }

  return {
    isAdding,
    /** Looks through the master catalog, where there is no form yet. */
    isSeeking: isAdding && adding.mode === 'From the master catalog',
    testId,
    rowId: isAdding ? (madeId ?? ADD) : testId,
    adding,
    restart,
    latest,
    onDraft,
    onTestDraft,
    guard,
    dialog,
    choose,
    /** The test that is open now stays open, whatever the list shows. */
    stay,
    onMade: setMadeId,
    startAdding: () =>
      guard(() => {
        adding.start();
        choose(ADD);
      }),
    changeMode: (mode: AddMode) => guard(() => adding.set({ mode, offer: null })),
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
