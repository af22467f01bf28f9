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

/** With the key of its editor, which a new test keeps once it is made. */
type Opening = { id: string; editor: string };
const openingOf = (id: string): Opening => ({ id, editor: id });

/** What stands open beside the list of tests: one of them, or the pane that adds one. */
export function useOpenTest({ shell, startId, firstId, onChoose }: Options) {
  const [chosen, setChosen] = useState(startId === undefined ? null : openingOf(startId));
  const open = chosen ?? (firstId === null ? null : openingOf(firstId));
  const isAdding = open?.id === ADD;
  const testId = isAdding ? null : (open?.id ?? null);
  const { onDraft, ...leave } = useLeaveGuard(shell);
  const { guard } = leave;
  const adding = useAdding();
  const restart = useRestart();
  // The person may have gone on before an answer comes: what is open by then must not close under their hands.
  const latest = useRef({ open, isAdding, testId, offer: adding.offer });
  latest.current = { open, isAdding, testId, offer: adding.offer };
  const stay = useCallback(() => setChosen(now => now ?? latest.current.open), []);
  const onTestDraft = useCallback(
    (hasTyping: boolean, isSending?: boolean) => {
      if (hasTyping) stay();
      onDraft(hasTyping, isSending);
    },
    [onDraft, stay],
  );

  function go(next: Opening | null) {
    restart.forget();
    onChoose();
    setChosen(next);
  }

  return {
    ...leave,
    isAdding,
    /** Looks through the master catalog, where there is no form yet. */
    isSeeking: isAdding && adding.mode === 'From the master catalog',
    testId,
    rowId: open?.id ?? null,
    editor: open?.editor ?? null,
    adding,
    restart,
    latest,
    onDraft,
    onTestDraft,
    choose: (id: string | null) => go(id === null ? null : openingOf(id)),
    /** The test that is open now stays open, whatever the list shows. */
    stay,
    /** The new test of that editor was saved, unless it has been left by now. */
    made: (editor: string | null, id: string) => setChosen(now => (now?.editor === editor ? { ...now, id } : now)),
    startAdding: () =>
      guard(() => {
        adding.start();
        go({ id: ADD, editor: `${ADD} ${adding.round}` });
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
