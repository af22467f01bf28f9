import type { MailboxLeaving } from '@orvane/ui-kit';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { LossQuestion } from './loss-question.tsx';
import { ANSWERED, useLateSaves } from './record-saves.ts';
import { type ReportDraft, reportTyping } from './unsaved-typing.ts';
import { useStepAfterSave } from './use-step-after-save.ts';

type LeaveGuard = {
  /** The open editor says whether it holds unsaved typing. */
  onDraft: ReportDraft;
  /** Of the mailbox. */
  leaving: MailboxLeaving;
  /**
   * Runs the step now, or asks first while something is unsaved. What is being saved it waits for: after a refusal the editor stays,
   * and says that what `name` names was not opened.
   */
  guard: (go: () => void, name?: string) => void;
  /** The same for a step that may come to nothing: the typing counts until its editor closes. */
  ask: (go: () => void) => void;
  /** Stands in the screen's page. */
  dialog: ReactNode;
};

type Step = { go: () => void; name?: string | undefined };

/** Asks before another row, or a new record, takes the place of an editor with unsaved typing. */
export function useLeaveGuard({ reportDraft }: { reportDraft: ReportDraft }): LeaveGuard {
  // Both the mark of unsaved typing and the form that this screen is towards the shell.
  const [draft] = useState(() => ({ held: false, gone: false }));
  const [asked, setAsked] = useState<Step | null>(null);
  // The same for what is drawn: nothing typed, typed, or on its way to the server.
  const [typing, setTyping] = useState<'none' | 'unsaved' | 'sent'>('none');
  const { waiting, missed, goOn } = useStepAfterSave<Step>({
    isSaving: () => typing === 'sent',
    losesTyping: () => draft.held,
    take: ({ go }) => go(),
    ask: setAsked,
  });
  const underWay = useLateSaves(typing === 'sent');

  const onDraft = useCallback(
    (hasDraft: boolean, isSending = false) => {
      draft.held = hasDraft;
      setTyping(hasDraft ? (isSending ? 'sent' : 'unsaved') : 'none');
      reportTyping(reportDraft, draft, hasDraft, isSending);
    },
    [draft, reportDraft],
  );

  useEffect(() => {
    draft.gone = false;
    return () => {
      draft.gone = true;
      // Editors report for themselves as they close, just after this; only what none of them took back is left.
      queueMicrotask(() => {
        if (draft.gone && draft.held) onDraft(false);
      });
    };
  }, [draft, onDraft]);

  const keepEditing = () => setAsked(null);
  function discard() {
    // Gone before the step runs, so that the focus the step sets is not taken back.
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
      <LeaveQuestion
        open={asked !== null}
        // What was on its way may have been refused by now.
        underWay={typing === 'unsaved' ? undefined : underWay}
        onKeep={keepEditing}
        onDiscard={discard}
      />
    ),
  };
}

type LeaveQuestionProps = {
  open: boolean;
  /** What has long been on its way, where no typing would be lost; empty once that was answered. */
  underWay?: string | undefined;
  onKeep: () => void;
  onDiscard: () => void;
};

/** Asked before a step that loses what is typed, or leaves what has had no answer yet. */
export function LeaveQuestion({ open, underWay, onKeep, onDiscard }: LeaveQuestionProps) {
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
      <p>{losesTyping ? 'You have changes that are not saved. If you go on, they are lost.' : underWay || ANSWERED}</p>
    </LossQuestion>
  );
}
