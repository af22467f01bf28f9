import type { MailboxLeaving } from '@orvane/ui-kit';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { LossQuestion } from './loss-question.tsx';
import { SAVING_ENDED, STILL_SAVING, useIsSaving } from './running-saves.ts';
import { type ReportDraft, reportTyping } from './unsaved-typing.ts';
import { useLeaveAfterSaves } from './use-leave-after-saves.ts';

type LeaveGuard = {
  /** The open form calls this to report whether it contains unsaved text. */
  onDraft: ReportDraft;
  /** Whether another record is waiting to open. Pass this to the list component `Mailbox`. */
  leaving: MailboxLeaving;
  /**
   * Runs `go`, which leaves the form, for example to open another record. First waits for running saves and asks whether to
   * discard unsaved text. If a save is refused or the user keeps editing, `go` doesn't run.
   */
  guard: (go: () => void) => void;
  /**
   * Runs `go`. If there is unsaved text, first asks the user whether to discard it. The text still counts as unsaved when `go`
   * runs, because `go` may open a dialog that the user can cancel.
   */
  ask: (go: () => void) => void;
  /** The dialog that asks about unsaved text. Put it anywhere on the page. */
  dialog: ReactNode;
};

type Step = { go: () => void };

/** Asks the user before a form's unsaved text would be lost, for example because another record opens. */
export function useLeaveGuard({ reportDraft }: { reportDraft: ReportDraft }): LeaveGuard {
  // This object stores whether the form has unsaved text. It also identifies the form in `reportTyping`, so it must always be the
  // same object.
  const [draft] = useState(() => ({ held: false, gone: false }));
  const [asked, setAsked] = useState<Step | null>(null);
  // A copy of `draft.held` as React state. When it changes, the open dialog is rendered again.
  const [isUnsaved, setUnsaved] = useState(false);
  const { goOn, ...leaving } = useLeaveAfterSaves<Step>({
    leaves: () => 'record',
    mustAsk: (_, isSaving) => isSaving || draft.held,
    go: ({ go }) => go(),
    ask: setAsked,
  });

  const onDraft = useCallback(
    (hasDraft: boolean) => {
      draft.held = hasDraft;
      setUnsaved(hasDraft);
      reportTyping(reportDraft, draft, hasDraft);
    },
    [draft, reportDraft],
  );

  useEffect(() => {
    draft.gone = false;
    return () => {
      draft.gone = true;
      // A closing form usually reports that it no longer has unsaved text, but only after this cleanup has run. If the form
      // doesn't report it, this microtask does.
      queueMicrotask(() => {
        if (draft.gone && draft.held) onDraft(false);
      });
    };
  }, [draft, onDraft]);

  const keepEditing = () => setAsked(null);
  function discard() {
    // Closes the dialog before the action runs, so that the dialog doesn't move the focus afterwards.
    flushSync(keepEditing);
    asked?.go();
  }

  return {
    onDraft,
    leaving,
    guard: go =>
      goOn({
        go() {
          if (draft.held) onDraft(false);
          go();
        },
      }),
    ask: go => goOn({ go }),
    dialog: <LeaveFormQuestion open={asked !== null} hasDraft={isUnsaved} onKeep={keepEditing} onDiscard={discard} />,
  };
}

type LeaveQuestionProps = {
  open: boolean;
  hasDraft?: boolean;
  onKeep: () => void;
  onDiscard: () => void;
};

/**
 * Asks the user to confirm an action that would discard unsaved text, or leave the form while a save is still running. If this
 * save ends while the dialog is open, the dialog says so, or warns about the text that couldn't be saved.
 */
export function LeaveFormQuestion({ open, hasDraft = true, onKeep, onDiscard }: LeaveQuestionProps) {
  const isSaving = useIsSaving('record');
  const losesTyping = hasDraft && !isSaving;
  const title = losesTyping ? 'Leave without saving?' : isSaving ? 'Leave before it is saved?' : 'Leave now?';
  return (
    <LossQuestion
      open={open}
      title={title}
      stay={losesTyping ? 'Keep editing' : 'Stay'}
      onStay={onKeep}
      goOn={losesTyping ? 'Discard changes' : 'Leave'}
      onGoOn={onDiscard}
    >
      <p>
        {losesTyping
          ? 'You have changes that are not saved. If you go on, they are lost.'
          : isSaving
            ? STILL_SAVING
            : SAVING_ENDED}
      </p>
    </LossQuestion>
  );
}
