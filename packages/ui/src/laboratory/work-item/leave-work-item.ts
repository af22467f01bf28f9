import { UNSEEN_MS, useMsSinceUnexpectedChange } from '@orvane/ui-kit';
import { useCallback, useRef, useState } from 'react';
import { listLateSaveMessages, useLateSaves } from '../../saving/running-saves.ts';
import { useLeaveRecordAfterSaves } from '../../saving/use-leave-after-saves.ts';

/**
 * Leaves the open invoice by calling `go`. Resolves to whether the user has left it. `again` is the id of the invoice to open
 * next, if any. `name` is that invoice's name, for the message if it can't be opened. If unsaved changes would be lost, the first
 * call only shows a warning. A second call with the same `again` leaves anyway.
 */
export type LeaveWorkItem = (go: () => void, again?: string, name?: string) => Promise<boolean>;

type Stopped = {
  again: string | undefined;
  /** Sentences that say what the user would lose by leaving the invoice. */
  unsaved: string;
  wayOn: string;
};

const unsavedWords = (draft: string | null, late = listLateSaveMessages().join(' ')): string =>
  draft === null ? late : `${draft} is not saved. ${late}`.trim();

/** Leaves an open invoice, or a task such as entering its results. Warns first if unsaved changes would be lost. */
export function useLeaveInvoiceWithWarning(patientInvoiceId: string) {
  /**
   * What the user would lose by leaving, such as "The payment typed". The warning adds "is not saved." Null if nothing would be
   * lost.
   */
  const [draft, drawDraft] = useState<string | null>(null);
  // This is a ref, because leaving the invoice waits for running save requests. It may then continue before React has rendered
  // the latest draft.
  const latestDraft = useRef<string | null>(null);
  const setDraft = useCallback((words: string | null) => {
    latestDraft.current = words;
    drawDraft(words);
  }, []);
  const [stopped, setStopped] = useState<Stopped | null>(null);
  /**
   * The open step, such as entering results, can set its own function that warns about unsaved values when the user wants to
   * leave. Null if there is none.
   */
  const ofStep = useRef<LeaveWorkItem>(null);
  const holdStep = useCallback((leave: LeaveWorkItem | null) => {
    ofStep.current = leave;
  }, []);
  const forget = useCallback(() => setStopped(null), []);
  const goingOn = useLeaveRecordAfterSaves();
  const { goOn } = goingOn;
  const late = useLateSaves();
  // The warning names what the user would lose by leaving. If that has changed, the warning is removed, and the next attempt to
  // leave shows a new one.
  if (stopped && stopped.unsaved !== unsavedWords(draft, late)) setStopped(null);
  const toldFor = useMsSinceUnexpectedChange(stopped);

  function goOrStop(go: () => void, again: string | undefined, wayOn: string): boolean {
    const unsaved = unsavedWords(latestDraft.current);
    if (unsaved !== '') {
      const isAskedAgain = stopped?.unsaved === unsaved && stopped.again === again;
      if (!isAskedAgain) setStopped({ again, unsaved, wayOn });
      // The user can leave by repeating the action after the warning. But a quick double press counts as one action, because the
      // user can't have read the warning yet.
      if (!isAskedAgain || toldFor() < UNSEEN_MS) return false;
    }
    forget();
    go();
    return true;
  }

  const leaveFor: LeaveWorkItem = (go, again, name) => {
    // If the user chose the invoice that is already open, it stays open, so no warning about unsaved text is needed. A waiting
    // request to open another invoice is cancelled.
    if (again === patientInvoiceId) {
      return goOn({
        go() {
          go();
          return true;
        },
      });
    }
    const wayOn = `${again === undefined ? 'Go back again' : 'Choose that invoice again'} to leave without it.`;
    return goOn({ go: () => (ofStep.current ? ofStep.current(go, again) : goOrStop(go, again, wayOn)), name });
  };

  return {
    draft,
    setDraft,
    /** The warning about what isn't saved yet, followed by how to continue without saving it. */
    stopped: stopped && `${stopped.unsaved} ${stopped.wayOn}`,
    forget,
    holdStep,
    leaveFor,
    /**
     * Opens a task, such as entering results, in place of the invoice. Warns first if unsaved text would be lost. `button` is the
     * label of the pressed button.
     */
    openBy: (button: string, open: () => void) =>
      goOn({ go: () => goOrStop(open, button, `Press ${button} again to go on without it.`) }),
    ...goingOn,
  };
}
