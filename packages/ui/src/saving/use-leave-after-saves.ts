import { ignoreTypingAfterNothingOpened, ignoreTypingUntilNoticeClosed, useLatest } from '@orvane/ui-kit';
import { createContext, useCallback, useEffect, useMemo, useRef } from 'react';
import { useStepAfterSave } from './use-step-after-save.ts';

/**
 * Waits for running saves, then calls `go` to leave the open record. Resolves to false if the user couldn't leave it. `name` is
 * the name of the record to open next. If that record can't be opened, a message shows this name.
 */
export type GoOn = (go: () => boolean | Promise<boolean>, name?: string) => Promise<boolean>;

/**
 * Components inside an open record use `goOn` when the user wants to leave the record. While `goOn` waits for running saves,
 * `isWaiting` is true.
 */
export const GoOnContext = createContext<{ goOn: GoOn; isWaiting: boolean }>({ goOn: async go => go(), isWaiting: false });

type Step = { go: Parameters<GoOn>[0]; name: string | undefined; promise: Promise<boolean>; resolve: (went: boolean) => void };

const never = () => false;

/** Waits for running saves when the user wants to leave the open record, but not longer than `LONGEST_WAIT_MS`. */
export function useLeaveAfterSaves() {
  /**
   * The action, such as opening another record, that waits until the open record is saved. If the user requests several actions
   * meanwhile, only the last one runs, and all of them get its result.
   */
  const held = useRef<Step | null>(null);
  async function take({ go, name, resolve }: Step) {
    held.current = null;
    const went = await go();
    // If the other record didn't open, the next keys are ignored, because the user may have typed them for that record.
    if (!went && name !== undefined) ignoreTypingUntilNoticeClosed();
    resolve(went);
  }
  // The function `go` of each action already warns about unsaved text. So `useStepAfterSave` is told that there is no unsaved
  // text.
  const { waiting, missed, waits } = useStepAfterSave<Step>({ losesTyping: never, take, ask: take });
  useEffect(() => {
    if (missed === null) return;
    held.current = null;
    missed.resolve(false);
  }, [missed]);

  const latestWaits = useLatest(waits);
  const goOn: GoOn = useCallback(
    async (go, name) => {
      const { promise, resolve } = held.current ?? Promise.withResolvers<boolean>();
      const step = { go, name, promise, resolve };
      if (!latestWaits.current(step)) {
        const went = await go();
        // If the next record didn't open, the user may already be typing for it. So keys are ignored for a moment.
        if (!went && name !== undefined) ignoreTypingAfterNothingOpened();
        return went;
      }
      held.current = step;
      return promise;
    },
    [latestWaits],
  );
  const isWaiting = waiting !== null;
  return {
    /**
     * The value for `GoOnContext`. Components inside the open record use it to wait for running saves and then leave the record.
     */
    within: useMemo(() => ({ goOn, isWaiting }), [goOn, isWaiting]),
    goOn,
    isWaiting,
    /** The name of the record that couldn't be opened, because the previous record wasn't saved. Null if there is none. */
    unopened: missed?.name ?? null,
  };
}
