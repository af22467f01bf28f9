import { Button, Dialog } from '@orvane/ui-kit';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { type ReportDraft, reportTyping } from './unsaved-typing.ts';

/** What becomes of an editor's typing: all of it is on its way, or the last save was refused. */
type Saving = 'running' | 'refused' | null;

export type LeaveGuard = {
  /** The open editor says whether it holds unsaved typing. */
  onDraft: ReportDraft;
  /** For `useSaving`: nothing is asked about what is being saved. The step waits instead, and is dropped after a refusal. */
  onSaving: (saving: Saving) => void;
  /** A step waits: typing would be meant for what comes next, so the editor takes none. */
  isLeaving: boolean;
  /** Runs the step now, or asks first while something is unsaved. */
  guard: (go: () => void) => void;
  /** The same for a step that may come to nothing: the typing counts until its editor closes. */
  ask: (go: () => void) => void;
  /** Stands in the screen's page. */
  dialog: ReactNode;
};

type Step = { go: () => void };

/** Asks before another row, or a new record, takes the place of an editor with unsaved typing. */
export function useLeaveGuard(shell: { reportDraft: ReportDraft }): LeaveGuard {
  const latestShell = useRef(shell);
  latestShell.current = shell;
  // Both the mark of unsaved typing and the form that this screen is towards the shell.
  const [draft] = useState(() => ({ held: false, gone: false }));
  const [heldStep, holdStep] = useState<Step | null>(null);
  const [saving, onSaving] = useState<Saving>(null);
  const [waitingStep, letWait] = useState<Step | null>(null);

  const onDraft = useCallback(
    (hasDraft: boolean) => {
      draft.held = hasDraft;
      reportTyping(latestShell.current.reportDraft, draft, hasDraft);
    },
    [draft],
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

  const keepEditing = () => holdStep(null);
  function discard() {
    // Gone before the step runs, so that the focus the step sets is not taken back.
    flushSync(keepEditing);
    heldStep?.go();
  }
  function ask(go: () => void) {
    if (!draft.held) return go();
    if (saving === 'running') letWait({ go });
    else holdStep({ go });
  }

  useEffect(() => {
    if (!waitingStep || saving === 'running') return;
    letWait(null);
    if (saving === 'refused') return;
    // Something else may still be unsaved.
    if (draft.held) holdStep(waitingStep);
    else waitingStep.go();
  }, [waitingStep, saving, draft]);

  return {
    onDraft,
    onSaving,
    isLeaving: waitingStep !== null,
    guard: go =>
      ask(() => {
        if (draft.held) onDraft(false);
        go();
      }),
    ask,
    dialog: <LeaveQuestion open={heldStep !== null} onKeep={keepEditing} onDiscard={discard} />,
  };
}

/** Tells the leave guard, where there is one, whether all that is typed in this editor is being saved, and the words of the last refusal. */
export function useSaving(onSaving: LeaveGuard['onSaving'] | undefined, isSending: boolean, problem: string | null): void {
  const saving = isSending ? 'running' : problem === null ? null : 'refused';
  useEffect(() => onSaving?.(saving), [onSaving, saving]);
  useEffect(() => () => onSaving?.(null), [onSaving]);
}

type LeaveQuestionProps = { open: boolean; onKeep: () => void; onDiscard: () => void };

/** Asked before a step that loses what is typed. */
export function LeaveQuestion({ open, onKeep, onDiscard }: LeaveQuestionProps) {
  return (
    <Dialog open={open} title="Leave without saving?" onClose={onKeep}>
      <p>You have changes that are not saved. If you go on, they are lost.</p>
      <div className="mt-5 flex justify-end gap-2">
        <Button size="sm" onClick={onKeep} data-autofocus="">
          Keep editing
        </Button>
        <Button size="sm" variant="primary" onClick={onDiscard}>
          Discard changes
        </Button>
      </div>
    </Dialog>
  );
}
