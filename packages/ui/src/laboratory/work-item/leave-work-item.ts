import { UNSEEN_MS, useSeen } from '@orvane/ui-kit';
import { useCallback, useRef, useState } from 'react';
import { lateSaves, useLateSaves } from '../../saving/record-saves.ts';
import { useGoOn } from '../../saving/use-go-on.ts';

/**
 * Asks the open invoice to make way: it runs `go` and answers true, or says what would be lost and answers false. The same
 * choice again, told by `again`, goes without it; without one the way leads back. `name` is what would have opened.
 */
export type LeaveWorkItem = (go: () => void, again?: string, name?: string) => Promise<boolean>;

type Stopped = {
  again: string | undefined;
  /** What would have been lost, in sentences. */
  unsaved: string;
  wayOn: string;
};

const unsavedWords = (draft: string | null, late = lateSaves().join(' ')): string =>
  draft === null ? late : `${draft} is not saved. ${late}`.trim();

/** What leaving would lose, and the steps that decide about it themselves. */
export function useStepLeave(patientInvoiceId: string) {
  /** In words, as in "The payment typed". */
  const [draft, drawDraft] = useState<string | null>(null);
  // The mark itself: a way on that waited for an answer is taken before what that answer changed is drawn.
  const latestDraft = useRef<string | null>(null);
  const setDraft = useCallback((words: string | null) => {
    latestDraft.current = words;
    drawDraft(words);
  }, []);
  const [stopped, setStopped] = useState<Stopped | null>(null);
  /** Filled by a step that says itself what it would lose. */
  const ofStep = useRef<LeaveWorkItem>(null);
  const holdStep = useCallback((leave: LeaveWorkItem | null) => {
    ofStep.current = leave;
  }, []);
  const forget = useCallback(() => setStopped(null), []);
  const { goOn, ...goingOn } = useGoOn();
  const late = useLateSaves();
  // It speaks only for what it named: a number typed is one thing, whether the report was sent another.
  if (stopped && stopped.unsaved !== unsavedWords(draft, late)) setStopped(null);
  const toldFor = useSeen(stopped);

  function goOrStop(go: () => void, again: string | undefined, wayOn: string): boolean {
    const unsaved = unsavedWords(latestDraft.current);
    if (unsaved !== '') {
      const isAskedAgain = stopped?.unsaved === unsaved && stopped.again === again;
      if (!isAskedAgain) setStopped({ again, unsaved, wayOn });
      // The second of a double press was made before anything was told.
      if (!isAskedAgain || toldFor() < UNSEEN_MS) return false;
    }
    forget();
    go();
    return true;
  }

  const leaveFor: LeaveWorkItem = (go, again, name) => {
    // Chosen itself, the invoice stays and loses nothing, and another one that waited is taken back.
    if (again === patientInvoiceId) {
      return goOn(() => {
        go();
        return true;
      });
    }
    const wayOn = `${again === undefined ? 'Go back again' : 'Choose that invoice again'} to leave without it.`;
    return goOn(() => (ofStep.current ? ofStep.current(go, again) : goOrStop(go, again, wayOn)), name);
  };

  return {
    draft,
    setDraft,
    /** What leaving would lose, and the way on without it. */
    stopped: stopped && `${stopped.unsaved} ${stopped.wayOn}`,
    forget,
    holdStep,
    leaveFor,
    /** Opens a step in the invoice's place, by the button that asks for it. */
    openBy: (button: string, open: () => void) =>
      goOn(() => goOrStop(open, button, `Press ${button} again to go on without it.`)),
    ...goingOn,
  };
}
