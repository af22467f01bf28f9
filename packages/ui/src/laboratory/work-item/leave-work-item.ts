import { UNSEEN_MS, useSeen } from '@orvane/ui-kit';
import { useCallback, useRef, useState } from 'react';

/**
 * Asks the open invoice to make way: it runs `go` and answers true, or says what would be lost and answers false. The same
 * choice again, told by `again`, goes without it; without one the way leads back.
 */
export type LeaveWorkItem = (go: () => void, again?: string) => Promise<boolean>;

type Stopped = {
  again: string | undefined;
  /** What would have been lost, in words. */
  draft: string;
  wayOn: string;
};

/** What leaving would lose, and the steps that decide about it themselves. */
export function useStepLeave() {
  /** In words, as in "The payment typed". */
  const [draft, setDraft] = useState<string | null>(null);
  const [stopped, setStopped] = useState<Stopped | null>(null);
  /** Filled by a step that saves what waits before it goes. */
  const ofStep = useRef<LeaveWorkItem>(null);
  const holdStep = useCallback((leave: LeaveWorkItem | null) => {
    ofStep.current = leave;
  }, []);
  const forget = useCallback(() => setStopped(null), []);
  // It speaks only for what it named: a number typed is one thing, whether the report was sent another.
  if (stopped && stopped.draft !== draft) setStopped(null);
  const toldFor = useSeen(stopped);

  function goOrStop(go: () => void, again: string | undefined, wayOn: string): boolean {
    if (draft !== null) {
      const isAskedAgain = stopped !== null && stopped.again === again;
      if (!isAskedAgain) setStopped({ again, draft, wayOn });
      // The second of a double press was made before anything was told.
      if (!isAskedAgain || toldFor() < UNSEEN_MS) return false;
    }
    forget();
    go();
    return true;
  }

  const leaveFor: LeaveWorkItem = async (go, again) =>
    ofStep.current
      ? ofStep.current(go, again)
      : goOrStop(go, again, `${again === undefined ? 'Go back again' : 'Choose that invoice again'} to leave without it.`);

  return {
    draft,
    setDraft,
    /** What leaving would lose, and the way on without it. */
    stopped: stopped && `${stopped.draft} is not saved. ${stopped.wayOn}`,
    forget,
    holdStep,
    leaveFor,
    /** Opens a step in the invoice's place, by the button that asks for it. */
    openBy: (button: string, open: () => void) => goOrStop(open, button, `Press ${button} again to go on without it.`),
  };
}
