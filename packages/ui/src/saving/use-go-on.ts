import { holdTyping, noteInVain, useLatest } from '@orvane/ui-kit';
import { createContext, useCallback, useEffect, useMemo, useRef } from 'react';
import { useStepAfterSave } from './use-step-after-save.ts';

/**
 * Leads on from an open record by `go`, which answers whether it went, once all that the record saves is answered. Answers false
 * where the record stays. `name` is what would have opened.
 */
export type GoOn = (go: () => boolean | Promise<boolean>, name?: string) => Promise<boolean>;

/** Of the open record, for what stands in it. `isWaiting`: it makes way once what it saves is answered, and takes no keys. */
export const GoOnContext = createContext<{ goOn: GoOn; isWaiting: boolean }>({ goOn: async go => go(), isWaiting: false });

type Step = { go: Parameters<GoOn>[0]; name: string | undefined; promise: Promise<boolean>; resolve: (went: boolean) => void };

const never = () => false;

/** For an open invoice or run: every way that leads on from it waits for what it saves. */
export function useGoOn() {
  /** Of the steps asked for while one waits only the last counts, and answers for all of them. */
  const held = useRef<Step | null>(null);
  async function take({ go, name, resolve }: Step) {
    held.current = null;
    const went = await go();
    // What was typed on was meant for what should have opened.
    if (!went && name !== undefined) holdTyping();
    resolve(went);
  }
  // Typing is asked about by `go` itself.
  const { waiting, missed, waits } = useStepAfterSave<Step>({ isSaving: never, losesTyping: never, take, ask: take });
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
        // What keeps the record open is said in it.
        if (!went && name !== undefined) noteInVain();
        return went;
      }
      held.current = step;
      return promise;
    },
    [latestWaits],
  );
  const isWaiting = waiting !== null;
  return {
    /** For what stands in the record. */
    within: useMemo(() => ({ goOn, isWaiting }), [goOn, isWaiting]),
    goOn,
    isWaiting,
    /** What the last refusal kept from opening. */
    unopened: missed?.name ?? null,
  };
}
