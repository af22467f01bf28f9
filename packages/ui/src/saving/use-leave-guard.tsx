import type { MailboxLeaving } from '@orvane/ui-kit';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { LossQuestion } from './loss-question.tsx';
import { SAVING_ENDED, useLateSaves } from './running-saves.ts';
import { type ReportDraft, reportTyping } from './unsaved-typing.ts';
import { useStepAfterSave } from './use-step-after-save.ts';

type LeaveGuard = {
  /** The open form calls this to report whether it contains unsaved text. */
  onDraft: ReportDraft;
  /** Whether another record is waiting to open, or couldn't be opened. Pass this to the list component `Mailbox`. */
  leaving: MailboxLeaving;
  /**
   * Runs `go`, which leaves the form, for example to open the record `name`. First waits for running saves and asks whether to
   * discard unsaved text. If a save is refused or the user keeps editing, `go` doesn't run.
   */
  guard: (go: () => void, name?: string) => void;
  /**
   * Runs `go`. If there is unsaved text, first asks the user whether to discard it. The text still counts as unsaved when `go`
   * runs, because `go` may open a dialog that the user can cancel.
   */
  ask: (go: () => void) => void;
  /** The dialog that asks about unsaved text. Put it anywhere on the page. */
  dialog: ReactNode;
};

type Step = { go: () => void; name?: string | undefined };

/** Asks the user before a form's unsaved text would be lost, for example because another record opens. */
export function useLeaveGuard({ reportDraft }: { reportDraft: ReportDraft }): LeaveGuard {
  // This object stores whether the form has unsaved text. It also identifies the form in `reportTyping`, so it must always be the
  // same object.
  const [draft] = useState(() => ({ held: false, gone: false }));
  const [asked, setAsked] = useState<Step | null>(null);
  // The same as `draft.held`, as a state, because the open dialog depends on it.
  const [isUnsaved, setUnsaved] = useState(false);
  const { waiting, missed, goOn } = useStepAfterSave<Step>({
    losesTyping: () => draft.held,
    take: ({ go }) => go(),
    ask: setAsked,
  });
  const underWay = useLateSaves();

  const onDraft = useCallback(
    (hasDraft: boolean, isSending = false) => {
      draft.held = hasDraft && !isSending;
      setUnsaved(draft.held);
      reportTyping(reportDraft, draft, hasDraft, isSending);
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
    leaving: { isWaiting: waiting !== null, unopened: missed?.name ?? null },
    guard: (go, name) =>
      goOn({
        go() {
          if (draft.held) onDraft(false);
          go();
        },
        name,
      }),
    ask: go => goOn({ go }),
    dialog: (
      <LeaveFormQuestion
        open={asked !== null}
        // The dialog can open while a save is still running, and then says so. If this save is refused, the dialog warns about
        // unsaved text instead.
        underWay={isUnsaved ? undefined : underWay}
        onKeep={keepEditing}
        onDiscard={discard}
      />
    ),
  };
}

type LeaveQuestionProps = {
  open: boolean;
  /**
   * The message about a save that is still running. If it is empty, the dialog says that saving has ended. If it is undefined,
   * the dialog warns about unsaved text.
   */
  underWay?: string | undefined;
  onKeep: () => void;
  onDiscard: () => void;
};

/** Asks the user to confirm an action that would discard unsaved text, or leave the form while a save is still running. */
export function LeaveFormQuestion({ open, underWay, onKeep, onDiscard }: LeaveQuestionProps) {
  const losesTyping = underWay === undefined;
  const title = losesTyping ? 'Leave without saving?' : underWay ? 'Leave before it is saved?' : 'Leave now?';
  return (
    <LossQuestion
      open={open}
      title={title}
      stay={losesTyping ? 'Keep editing' : 'Stay'}
      onStay={onKeep}
      goOn={losesTyping ? 'Discard changes' : 'Leave'}
      onGoOn={onDiscard}
    >
      <p>{losesTyping ? 'You have changes that are not saved. If you go on, they are lost.' : underWay || SAVING_ENDED}</p>
    </LossQuestion>
  );
}
