/*
 * Builds the menu items, the source field and the dialogs for the less common actions on an
 * invoice's tests. Choosing a menu item mostly just stores an entry in `open`, which decides the
 * dialog that `dialog` renders. Confirming a reason or a new source sends the request through the
 * shared `run`, and `onChanged` is called after it succeeds. Refused moves are kept apart from
 * other problems, because a source can also be changed without a dialog.
 */
import type { LabTestView, LineTest } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import type { RowMenuItem } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { useAttempt } from '../../saving/use-attempt.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { ChooseChainDialog } from './choose-chain-dialog.tsx';
import { PROBLEMS } from './test-action-problems.ts';
import { type ReasonStep, TestReasonDialog } from './test-reason-dialog.tsx';
import { RunsOnField, TestSourceCorrectionDialog } from './test-source.tsx';
import type { LinePowers } from './work-item-powers.ts';

/**
 * `changeTestSource` is optional. Without it, `canMove` is false for every test, so neither the
 * menu nor the field offers a move.
 */
export type TestMenuActionsBridge = Pick<Bridge, 'test' | 'notDone' | 'reopen' | 'sloBreachReason' | 'chooseChain'> &
  Partial<Pick<Bridge, 'changeTestSource'>>;

type TestMenuActionsProps = {
  api: TestMenuActionsBridge;
  timeZone: string;
  powers: LinePowers;
  /** Opens the page on which the results of one test are typed for all patients. */
  onRun: ((testId: string) => void) | undefined;
  onChanged: () => void;
};

/**
 * `test` is the object from the moment of opening. It isn't replaced when the invoice is loaded
 * again while the dialog is open.
 */
type Open = { kind: 'reason'; step: ReasonStep; test: LineTest } | { kind: 'move' | 'chains'; test: LineTest };

const problemWords = (error: unknown) => problemOf(error, PROBLEMS);

const isOver = ({ stage }: LineTest) => stage === 'released' || stage === 'not-done';

/** The less common actions for an invoice's tests, such as reopening a test. Only one action can run at a time. */
export function useTestMenuActions({ api, timeZone, powers, onRun, onChanged }: TestMenuActionsProps) {
  const { busy, problem, setProblem, run } = useAttempt(problemWords);
  const [open, setOpen] = useState<Open | null>(null);
  // Holds one refusal at a time, with the id of its test, so that the words appear only for that
  // test.
  const [refusedMove, setRefusedMove] = useState<{ labTestId: string; words: string } | null>(null);
  const { changeTestSource } = api;

  const close = () => setOpen(null);
  function ask(step: ReasonStep, test: LineTest) {
    // Otherwise the problem of an earlier action could show up in the newly opened dialog.
    setProblem(null);
    setOpen({ kind: 'reason', step, test });
  }

  // `step` is also the name of the `api` method to call, so each `ReasonStep` must match a method
  // that takes a test id and a reason.
  const give = (step: ReasonStep, { labTestId }: LineTest, reason: string) =>
    run(async () => {
      if (reason === '') return setProblem(PROBLEMS.REASON_REQUIRED);
      // If this request fails, the lines below are skipped, so the dialog stays open with the
      // typed reason.
      await api[step](labTestId, reason);
      close();
      onChanged();
    });

  const move = ({ labTestId }: LineTest, sourceId: string) =>
    run(
      async () => {
        // A new move clears the last refusal, even if that was for another test.
        setRefusedMove(null);
        await changeTestSource?.([labTestId], sourceId);
        onChanged();
      },
      error => setRefusedMove({ labTestId, words: problemWords(error) }),
    );

  const moveProblem = ({ labTestId }: LineTest) => (refusedMove?.labTestId === labTestId ? refusedMove.words : null);
  const canMove = ({ sources }: LineTest) => powers.changeSource && changeTestSource !== undefined && sources.length > 0;

  /**
   * Returns the actions in a test's menu. If two computers worked on the test independently, the menu is empty until a user has
   * chosen whose work to keep.
   */
  function moreFor(test: LineTest, view: LabTestView | undefined): RowMenuItem[] {
    const { shortCode, stage, slo, split } = test;
    if (split) return [];
    const isAtBench = stage === 'collected' || stage === 'in-progress';
    // A condition that isn't met leaves `false` in the list, which the filter below removes. For
    // example, an unsplit test in progress, with all powers, two sources and no breach, gets "Mark
    // … not done" and "Change where … ran…", plus the run entry if `onRun` and `view` are present.
    const items: (RowMenuItem | false)[] = [
      onRun !== undefined &&
        view !== undefined &&
        isAtBench && { label: `Enter a run of ${shortCode} (every patient)`, onSelect: () => onRun(view.test.testId) },
      powers.stopOrReopen && !isOver(test) && { label: `Mark ${shortCode} not done`, onSelect: () => ask('notDone', test) },
      powers.stopOrReopen && stage === 'not-done' && { label: `Reopen ${shortCode}`, onSelect: () => ask('reopen', test) },
      powers.sloBreachReason &&
        slo.status === 'breached' &&
        !isOver(test) && { label: `Add a reason ${shortCode} is late`, onSelect: () => ask('sloBreachReason', test) },
      canMove(test) &&
        stage !== 'waiting' &&
        stage !== 'collected' && {
          label: `Change where ${shortCode} ran…`,
          onSelect: () => setOpen({ kind: 'move', test }),
        },
    ];
    return items.filter(item => item !== false);
  }

  function runsOn(test: LineTest): ReactNode {
    // Before work starts, the source is changed directly in this field. `moreFor` leaves its menu
    // entry out for the same two stages, so a test never offers both.
    const isBefore = test.stage === 'waiting' || test.stage === 'collected';
    if (!isBefore || test.split || !canMove(test)) return test.source?.name ?? '—';
    return <RunsOnField test={test} onMove={to => move(test, to)} />;
  }

  return {
    moreFor,
    runsOn,
    moveProblem,
    chooseChain: powers.chooseChain ? (test: LineTest) => setOpen({ kind: 'chains', test }) : undefined,
    dialog: open && (
      <>
        {open.kind === 'reason' && (
          <TestReasonDialog
            step={open.step}
            test={open.test}
            busy={busy}
            problem={problem}
            onConfirm={reason => give(open.step, open.test, reason)}
            onCancel={close}
          />
        )}
        {open.kind === 'move' && (
          <TestSourceCorrectionDialog
            test={open.test}
            problem={moveProblem(open.test)}
            onClose={movedTo => {
              // Closes before the request starts, so a refusal is reported through `moveProblem`.
              // If `movedTo` is null, nothing is sent.
              close();
              if (movedTo !== null) move(open.test, movedTo);
            }}
          />
        )}
        {open.kind === 'chains' && (
          <ChooseChainDialog
            api={api}
            labTestId={open.test.labTestId}
            timeZone={timeZone}
            onCancel={close}
            onChosen={() => {
              close();
              onChanged();
            }}
          />
        )}
      </>
    ),
  };
}
