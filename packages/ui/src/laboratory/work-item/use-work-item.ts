import type { WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';
import { isCancelled } from '../../front-desk/board.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { useDraft } from '../../records/use-draft.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { count } from '../../words/count.ts';
import { addIds, NO_IDS, removeId } from '../id-sets.ts';
import { COLLECTION_PROBLEMS, RECORDING } from '../samples/collection-problems.ts';
import { useStepLeave } from './leave-work-item.ts';
import type { AskForCursor } from './use-next-step-focus.ts';
import type { WorkItemStep } from './work-item-steps.ts';

type WorkItemLinks = {
  api: Pick<Bridge, 'collect'>;
  line: WorkInvoiceLine;
  staffId: string;
  now: () => Date;
  firstStep: WorkItemStep | null;
  /** The first step was asked for in the list, so leaving it leads back there. */
  fromList: boolean;
  onChanged: () => void;
  onLeaveToList: (() => void) | undefined;
  shell: ShellLink;
  askForCursor: AskForCursor;
};

/** What is under way on an open invoice: its step, what was done last, and what would be lost by leaving. */
export function useWorkItem({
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
  // No sample is taken for an invoice that was cancelled meanwhile.
  const isOver = opened?.kind === 'collect' && isCancelled(line);
  const step = isOver ? null : opened;
  useLostFocus(isOver, () => isOver && onLeaveToList?.());
  const [stepFromList, setStepFromList] = useState(fromList ? firstStep : null);
  const [message, setMessage, goOn] = useDoneMessage();
  const [mine, setMine] = useState(NO_IDS);
  const { busy: collecting, problem, setProblem, run } = useAttempt(COLLECTION_PROBLEMS, RECORDING);
  // It goes off while its samples are recorded; after a refusal Enter must work.
  const collectButton = useRef<Element>(null);
  useLostFocus(collecting, () => {
    if (problem && collectButton.current instanceof HTMLElement) collectButton.current.focus();
  });
  const leave = useStepLeave(line.patientInvoiceId);
  useDraft(shell.reportDraft, leave.draft !== null);

  // An answer may come after its step was closed and another one opened, and after a sync.
  const latest = useRef({ step, line });
  useEffect(() => {
    latest.current = { step, line };
  });

  function openStep(next: WorkItemStep) {
    goOn();
    setStep(next);
  }

  /** Back to the invoice, or to the list if the step was asked for there. */
  function up() {
    // Asked for while the step saved, which has led there itself by now.
    if (latest.current.step !== step) return;
    askForCursor();
    leaveStep();
  }

  function leaveStep() {
    setStep(null);
    leave.forget();
    if (step === null || step !== stepFromList) return;
    setStepFromList(null);
    onLeaveToList?.();
  }

  /** Tells what a step has done, and leaves it unless another one is open by now. */
  function finish(words: string | null = null) {
    if (words !== null) setMessage(words);
    onChanged();
    shell.statusChanged();
    if (latest.current.step !== step) return;
    const before = latest.current.line;
    askForCursor(next => next !== before);
    leaveStep();
  }

  function moneyOf({ id, number }: { id: string; number: string }) {
    if (!shell.canOpenTarget('patient-invoice')) return undefined;
    return () => shell.openTarget({ kind: 'patient-invoice', id, number });
  }

  const collectedWords = (ids: readonly string[]) => `${count(ids.length, 'test', 'tests')} collected.`;

  return {
    step,
    openStep,
    /** The same in the invoice's place, where what is typed under it would be lost: that is asked first. */
    openStepBy: (button: string, step: WorkItemStep) => leave.openBy(button, () => openStep(step)),
    up,
    finish,
    /** The step was asked for in the list, and is still open. */
    isFirstStep: step !== null && step === firstStep,
    message,
    setMessage,
    problem,
    setProblem,
    mine,
    collecting,
    /** Records samples as taken now, by the person at the keyboard. */
    collectNow(labTestIds: string[]) {
      if (!collecting) {
        collectButton.current = document.activeElement;
        askForCursor(({ tests }) =>
          tests.every(({ labTestId, stage }) => stage !== 'waiting' || !labTestIds.includes(labTestId)),
        );
      }
      const collect = async () => {
        await api.collect(labTestIds, staffId, now().toISOString());
        setMine(ids => addIds(ids, ...labTestIds));
        setMessage(collectedWords(labTestIds));
        onChanged();
      };
      return run(undefined, collect, () => {
        goOn();
        onChanged();
      });
    },
    collected(labTestIds: string[]) {
      setMine(ids => addIds(ids, ...labTestIds));
      finish(collectedWords(labTestIds));
    },
    uncollected(labTestId: string) {
      setMine(ids => removeId(ids, labTestId));
      onChanged();
    },
    readAgain: onChanged,
    leave,
    moneyOf,
    /** Leads to this invoice's money, for people who can reach it. */
    openMoney: moneyOf({ id: line.patientInvoiceId, number: line.number }),
  };
}

export type WorkInHand = ReturnType<typeof useWorkItem>;
