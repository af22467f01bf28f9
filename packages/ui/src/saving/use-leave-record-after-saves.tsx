import { useState } from 'react';
import { flushSync } from 'react-dom';
import { savesInterruptedBy } from './running-saves.ts';
import { type LeaveRecord, leaveRecord, useLeaveAfterSaves } from './use-leave-after-saves.ts';
import { LeaveFormQuestion } from './use-leave-guard.tsx';

/** Waits for running saves before the user leaves the open record. After three seconds, asks whether to leave anyway. */
export function useLeaveRecordAfterSaves() {
  const [asked, setAsked] = useState<{ action: LeaveRecord; tellIfLeft: (hasLeft: boolean) => void } | null>(null);
  const leaving = useLeaveAfterSaves<LeaveRecord>({
    leaves: () => 'record',
    mustAsk: ({ goOrWarn }, isSaving) => isSaving && goOrWarn !== undefined,
    go: leaveRecord,
    // Text typed in a search box does no harm, so it isn't ignored.
    isForAnother: ({ opensAnother = false }) => opensAnother && !document.activeElement?.matches('[type=search]'),
    ask: action => new Promise<boolean>(tellIfLeft => setAsked({ action, tellIfLeft })),
  });

  async function answer(leaves: boolean) {
    // Closes the dialog before the action runs, so that the dialog doesn't move the focus afterwards.
    flushSync(() => setAsked(null));
    if (!asked) return;
    const { action, tellIfLeft } = asked;
    if (!leaves) return tellIfLeft(false);
    // If the save has ended meanwhile, the user may get a warning about something unsaved.
    if (savesInterruptedBy('record').length === 0) return tellIfLeft(await leaving.goOn(action));
    action.go();
    tellIfLeft(true);
  }

  return {
    ...leaving,
    /** The dialog that asks whether to leave during a slow save. Put it anywhere on the page. */
    question: (
      <LeaveFormQuestion open={asked !== null} hasDraft={false} onKeep={() => answer(false)} onDiscard={() => answer(true)} />
    ),
  };
}
