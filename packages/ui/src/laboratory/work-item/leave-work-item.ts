import { useCallback, useRef, useState } from 'react';
import { useLeaveRecordAfterSaves } from '../../saving/use-leave-record-after-saves.tsx';
import { type Leave, useLeaveWarning } from '../../saving/use-leave-warning.ts';

/** Leaves an open invoice, or opens one of its steps, such as entering results. Warns first if unsaved changes would be lost. */
export function useLeaveInvoiceWithWarning(patientInvoiceId: string) {
  const { goOn, ...waiting } = useLeaveRecordAfterSaves();
  const { warning, forget, leaveOrWarn } = useLeaveWarning();
  /**
   * What the user would lose by leaving, such as "The payment typed". The warning adds "is not saved." Null if nothing would be
   * lost.
   */
  const [draft, drawDraft] = useState<string | null>(null);
  // The ref is up to date as soon as a save has ended. React may render the state later.
  const latestDraft = useRef<string | null>(null);
  const setDraft = useCallback(
    (words: string | null) => {
      if (words !== latestDraft.current) forget();
      latestDraft.current = words;
      drawDraft(words);
    },
    [forget],
  );
  /**
   * The open step can set its own function, which first saves what is typed there. For result entry, this is `leaveFromOutside` of
   * `use-save-before-leaving-entry.ts`.
   */
  const leaveOpenStep = useRef<Leave>(null);

  function leaveInvoice(go: () => void, trigger: string, hint: string): boolean {
    const unsaved = latestDraft.current === null ? [] : [`${latestDraft.current} is not saved.`];
    return leaveOrWarn({ go, unsaved, trigger, hint });
  }

  const leaveFor: Leave = (go, nextId) => {
    // If the user chose the invoice that is already open, it stays open, so nothing would be lost. A waiting request to open
    // another invoice is cancelled.
    if (nextId === patientInvoiceId) return goOn({ go });
    const hint = `${nextId === undefined ? 'Go back again' : 'Choose that invoice again'} to leave without it.`;
    return goOn({
      go,
      goOrWarn: go => (leaveOpenStep.current ? leaveOpenStep.current(go, nextId) : leaveInvoice(go, nextId ?? 'back', hint)),
      opensAnother: nextId !== undefined,
    });
  };

  return {
    ...waiting,
    goOn,
    draft,
    setDraft,
    /** The warning about what isn't saved yet, followed by how to continue without saving it. */
    warning: warning?.text,
    forget,
    leaveOpenStep,
    leaveFor,
    /**
     * Opens a step, such as entering results, in place of the invoice. Warns first if unsaved text would be lost. `button` is the
     * label of the pressed button.
     */
    openBy: (button: string, open: () => void) =>
      goOn({ go: open, goOrWarn: open => leaveInvoice(open, button, `Press ${button} again to go on without it.`) }),
  };
}
