import type { WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { isInvoiceCancelled } from '../../invoice-lists/board-status.ts';
import { isTypingOrInMenu } from '../../keys/is-typing.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { count } from '../../words/count.ts';
import { addIds, NO_IDS, removeId } from '../id-sets.ts';
import { COLLECTION_PROBLEMS } from '../samples/collection-problems.ts';
import { useLeaveInvoiceWithWarning } from './leave-work-item.ts';
import type { AskForCursor, IsReady } from './use-next-step-focus.ts';
import type { WorkItemStep } from './work-item-steps.ts';

/** Returns a function that says whether the loaded invoice already shows the samples of these tests as collected. */
const showsCollected =
  (labTestIds: readonly string[]): IsReady =>
  ({ tests }) =>
    tests.every(({ labTestId, stage }) => stage !== 'waiting' || !labTestIds.includes(labTestId));

type WorkItemLinks = {
  /** The element that shows the invoice and its steps. */
  pane: RefObject<HTMLElement | null>;
  api: Pick<Bridge, 'collect'>;
  line: WorkInvoiceLine;
  staffId: string;
  now: () => Date;
  firstStep: WorkItemStep | null;
  /**
   * True if the user opened a task on the invoice, such as printing the report, directly from the list. Closing that task then
   * returns to the list.
   */
  fromList: boolean;
  onChanged: () => void;
  onLeaveToList: (() => void) | undefined;
  shell: ShellLink;
  askForCursor: AskForCursor;
};

/** Manages the work on an open invoice: its current step, the message about the last change, and unsaved text. */
export function useWorkItem({
  pane,
  api,
  line,
  staffId,
  now,
  firstStep,
  fromList,
  onChanged,
  onLeaveToList,
  shell,
  askForCursor,
}: WorkItemLinks) {
  const [opened, setStep] = useState(firstStep);
  // If the invoice has been cancelled meanwhile, no more samples are collected for it.
  const isOver = opened?.kind === 'collect' && isInvoiceCancelled(line);
  const step = isOver ? null : opened;
  useLostFocus(isOver, () => isOver && onLeaveToList?.());
  const [stepFromList, setStepFromList] = useState(fromList ? firstStep : null);
  const [message, setMessage, goOn] = useDoneMessage();
  const [mine, setMine] = useState(NO_IDS);
  const { busy: collecting, problem, setProblem, run } = useAttempt(COLLECTION_PROBLEMS);
  // The pressed button is disabled during the request and loses the focus. If the request fails, the button gets the focus back.
  const collectButton = useRef<Element>(null);
  useLostFocus(collecting, () => {
    if (problem && collectButton.current instanceof HTMLElement) collectButton.current.focus();
  });
  const leave = useLeaveInvoiceWithWarning(line.patientInvoiceId);
  useDraft(shell.reportDraft, leave.draft !== null);

  // The current step and invoice, for code that runs after a request. Both may have changed meanwhile.
  const latest = useRef({ step, line });
  useEffect(() => {
    latest.current = { step, line };
  });

  function openStep(next: WorkItemStep) {
    goOn();
    setStep(next);
  }

  /**
   * Closes the open step, such as collecting samples. Returns to the invoice, or to the list if the step was opened from there.
   */
  function up() {
    // Does nothing if this step has already closed, for example after a revised result was saved.
    if (latest.current.step !== step) return;
    if (!leaveStep()) askForCursor();
    else onLeaveToList?.();
  }

  /** Leaves the step. Returns whether the user had opened it from the list, which then gets the focus. */
  function leaveStep(): boolean {
    setStep(null);
    leave.forget();
    if (step === null || step !== stepFromList) return false;
    setStepFromList(null);
    return true;
  }

  /** Whether the user has opened a menu or started typing outside this invoice, for example while a change was being saved. */
  function isBusyElsewhere(): boolean {
    const { activeElement: focused } = document;
    return isTypingOrInMenu() && !pane.current?.contains(focused) && !focused?.closest('dialog');
  }

  /**
   * Shows a message after the user has finished a task, such as revising a result. Also closes the task's view, unless the user
   * has opened another one. The focus moves to the next task as soon as `isReady` returns true for the loaded invoice.
   */
  function finish(words: string | null = null, isReady?: IsReady) {
    if (words !== null) setMessage(words);
    onChanged();
    shell.statusChanged();
    if (latest.current.step !== step) return;
    const before = latest.current.line;
    // If there is no message, the user has just closed the view. The focus then always moves to the invoice or the list.
    const movesFocus = words === null || !isBusyElsewhere();
    const isFromList = leaveStep();
    if (!movesFocus) return;
    if (isFromList) onLeaveToList?.();
    else askForCursor(isReady ?? (next => next !== before));
  }

  function moneyOf({ id, number }: { id: string; number: string }) {
    if (!shell.canOpenTarget('patient-invoice')) return undefined;
    return () => shell.openTarget({ kind: 'patient-invoice', id, number });
  }

  const collectedWords = (ids: readonly string[]) => `${count(ids.length, 'test', 'tests')} collected.`;

  return {
    step,
    openStep,
    /** Opens a step, such as entering results, in place of the invoice. Warns first if typed text would be lost. */
    openStepBy: (button: string, step: WorkItemStep) => leave.openBy(button, () => openStep(step)),
    up,
    finish,
    /** True if the invoice was opened directly in a view such as result entry, and this view is still open. */
    isFirstStep: step !== null && step === firstStep,
    message,
    setMessage,
    problem,
    setProblem,
    mine,
    collecting,
    /** Records samples as collected now by the logged-in user. */
    collectNow(labTestIds: string[]) {
      if (!collecting) {
        collectButton.current = document.activeElement;
        askForCursor(showsCollected(labTestIds));
      }
      const collect = async () => {
        await api.collect(labTestIds, staffId, now().toISOString());
        setMine(ids => addIds(ids, ...labTestIds));
        setMessage(collectedWords(labTestIds));
        onChanged();
      };
      return run(collect, () => {
        goOn();
        onChanged();
      });
    },
    collected(labTestIds: string[]) {
      setMine(ids => addIds(ids, ...labTestIds));
      finish(collectedWords(labTestIds), showsCollected(labTestIds));
    },
    uncollected(labTestId: string) {
      setMine(ids => removeId(ids, labTestId));
      onChanged();
    },
    readAgain: onChanged,
    leave,
    moneyOf,
    /** Opens this invoice's payments. Undefined if the user can't open them. */
    openMoney: moneyOf({ id: line.patientInvoiceId, number: line.number }),
  };
}

export type WorkInHand = ReturnType<typeof useWorkItem>;
