import type { LabTestView, WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import {
  ActionMessageArea,
  Button,
  ignoreTypingAfterNothingOpened,
  KeyBar,
  LOOKS_UP_MS,
  letterOf,
  Notice,
  REACTS_MS,
  Section,
  UNSEEN_MS,
  useIgnorePressesWhile,
  useIsPressSeen,
  useLatest,
  useLoadPhase,
  useOnPauseOrHidden,
} from '@orvane/ui-kit';
import { type KeyboardEvent, type MouseEvent, useLayoutEffect, useRef, useState } from 'react';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { addIds, NO_IDS, removeId } from '../id-sets.ts';
import { stageText } from '../lab-text.ts';
import { ApprovalCard, getApprovalOptions } from './approval-card.tsx';
import { ApproveDialog } from './approve-dialog.tsx';
import { findDeletedFromTest } from './judged-values.ts';
import { SendBackDialog } from './send-back-dialog.tsx';
import { useApprovalPanelFocus } from './use-approval-panel-focus.ts';
import { useWaitingTestSnapshots, waitingTests } from './use-waiting-test-snapshots.ts';

export type ApprovalPanelProps = {
  api: Pick<Bridge, 'test' | 'approve' | 'sendBack'>;
  /** The invoices whose submitted tests are shown. */
  lines: readonly WorkInvoiceLine[];
  /** The lab's time zone. */
  timeZone: string;
  canApprove: boolean;
  /**
   * Called when the invoices must be read again. `decided` contains the tests that this user has just approved or sent back. It is
   * empty if a colleague has changed a test.
   */
  onChanged: (decided: readonly LabTestView[]) => void;
  /** Called when this user has approved all the tests or sent them back. Not called if a colleague decided any of them. */
  onDecided?: () => void;
  /**
   * Receives the message that says which tests were approved or sent back. If this function is missing, the panel shows the
   * message.
   */
  onApproved?: (words: string) => void;
  /** A counter. Each increase moves the focus to the first test. */
  focusAsk?: number;
  /**
   * True if the user opened these invoices. False if they opened automatically, for example after the tests of another invoice
   * were approved.
   */
  isChosen?: boolean;
};

type Decision = { kind: 'approve'; views: readonly LabTestView[] } | { kind: 'send back'; view: LabTestView };

/** Shows submitted tests to an approver, who releases them or sends them back to be corrected. */
export function ApprovalPanel(props: ApprovalPanelProps) {
  const { api, lines, timeZone, canApprove, onChanged, onDecided, onApproved, focusAsk = 0, isChosen = true } = props;
  const waiting = waitingTests(lines);
  const { shown, refused, readAgain } = useWaitingTestSnapshots(api, waiting);
  const [ticks, setTicks] = useState(NO_IDS);
  const [unfolded, setUnfolded] = useState(NO_IDS);
  const [decision, decide] = useState<Decision | null>(null);
  const [said, say] = useDoneMessage();
  /** The tests that the user still expects to decide. If one of them disappears, a colleague has decided it. */
  const expected = useRef(new Set<string>());
  const latestOnDecided = useLatest(onDecided);
  const isReading = shown.length === 0 && refused.length < waiting.length;
  const choosers = useApprovalPanelFocus({ focusAsk, tests: shown.length, isFree: decision === null && !isReading, expected });

  useLayoutEffect(() => {
    for (const { labTestId } of waiting) expected.current.add(labTestId);
  });

  // A deleted value is usually measured again, and the approver waits for it.
  useOnPauseOrHidden(choosers.panel.ref, () => {
    if (shown.some(view => findDeletedFromTest(view).size > 0)) readAgain();
  });

  const isSeen = useIsPressSeen(shown.map(({ state }) => state.latestId).join(), isChosen && isReading);
  // Ignores key presses while the next tests load. The user may already be typing the password for approving them, and its
  // letters would trigger shortcuts.
  useIgnorePressesWhile(focusAsk > 0 && isReading);

  const approvable = canApprove ? shown.filter(view => getApprovalOptions(view).approvable) : [];
  const ticked = approvable.filter(view => ticks.has(tickOf(view)));
  const approve = (views: readonly LabTestView[]) => (views.length > 0 ? decide({ kind: 'approve', views }) : ignoreNextKeys());
  /** Ignores a click if another test has just appeared under the pointer. */
  const ifSeen = (act: () => void) => (event: MouseEvent) => isSeen(event) && act();

  function finish(words: string) {
    const decided = decision?.kind === 'approve' ? decision.views : decision ? [decision.view] : [];
    for (const { labTestId } of decided) expected.current.delete(labTestId);
    decide(null);
    setTicks(NO_IDS);
    (onApproved ?? say)(words);
    onChanged(decided);
    if (expected.current.size === 0) latestOnDecided.current?.();
  }
  function followOthers() {
    onChanged([]);
    readAgain();
  }
  const dialog = { api, onDone: finish, onCancel: () => decide(null), onStale: followOthers };

  /**
   * Called if a key couldn't move the focus or tick a test. The shortcut A must then not approve the focused test, because the
   * user may have meant another one. If tests are ticked, the shortcut approves only those, so it still works.
   */
  const ignoreNextKeysUnlessTicked = () => ticked.length === 0 && ignoreNextKeys();

  function hearKeys(event: KeyboardEvent<HTMLElement>, view: LabTestView) {
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    const { sendable } = getApprovalOptions(view);
    const act = {
      ArrowDown: () => choosers.move(event.currentTarget, 1) || ignoreNextKeysUnlessTicked(),
      ArrowUp: () => choosers.move(event.currentTarget, -1) || ignoreNextKeysUnlessTicked(),
      a: () => approve(ticked.length > 0 ? ticked : approvable.filter(one => one === view)),
      b: () => (canApprove && sendable ? decide({ kind: 'send back', view }) : ignoreNextKeys()),
    }[letterOf(event) ?? event.key];
    if (!act) return;
    // Prevents the letter of the shortcut from being typed into the dialog that opens.
    event.preventDefault();
    // After an approval, the next test already has the focus. An arrow key that is pressed at once would skip this test unseen.
    if (isSeen(event, event.key.startsWith('Arrow') ? UNSEEN_MS : REACTS_MS)) act();
  }

  return (
    <div {...choosers.panel} className="flex flex-col gap-3 outline-none">
      <ActionMessageArea>
        {said && (
          <p role="status" className="font-semibold">
            {said}
          </p>
        )}
      </ActionMessageArea>
      {!canApprove && <p>Approving needs an approver. These tests wait for one.</p>}
      {refused.map(({ labTestId, shortCode, dayNumber, refusal }) => (
        <Notice key={labTestId} tone="problem">
          {shortCode} of {dayNumber} could not be read. {refusal}
        </Notice>
      ))}
      {approvable.length > 0 && (
        <Button variant="primary" className="self-start" onClick={ifSeen(() => approve(ticked.length > 0 ? ticked : approvable))}>
          {mainStep(approvable, ticked.length)}
        </Button>
      )}
      <Section title="Tests waiting for approval">
        {shown.length === 0 && <NoTest lines={lines} refused={refused.length} />}
        <div className="grid gap-3">
          {shown.map(view => {
            const { labTestId: id } = view;
            const { approvable, sendable } = getApprovalOptions(view);
            const source = lines.flatMap(({ tests }) => tests).find(({ labTestId }) => labTestId === id)?.source;
            return (
              <ApprovalCard
                key={id}
                view={view}
                outlab={source?.kind === 'outlab' ? source.name : undefined}
                timeZone={timeZone}
                ticked={canApprove && approvable && ticks.has(tickOf(view))}
                onTick={() => (canApprove && approvable ? setTicks(toggled(tickOf(view))) : ignoreNextKeysUnlessTicked())}
                unfolded={unfolded.has(id)}
                onFold={() => setUnfolded(toggled(id))}
                onApprove={canApprove && approvable ? ifSeen(() => approve([view])) : undefined}
                onSendBack={canApprove && sendable ? ifSeen(() => decide({ kind: 'send back', view })) : undefined}
                onKeyDown={event => hearKeys(event, view)}
              />
            );
          })}
        </div>
      </Section>
      {canApprove && waiting.length > 0 && <KeyBar label="Approval keys" keys={KEYS} />}
      {decision?.kind === 'approve' && <ApproveDialog {...dialog} views={decision.views} />}
      {decision?.kind === 'send back' && <SendBackDialog {...dialog} view={decision.view} />}
    </div>
  );
}

/**
 * Called if a shortcut can't be used on the chosen test. The user may not have noticed this. The next keys could be the password
 * for approving the test, and its letters would trigger other shortcuts.
 */
const ignoreNextKeys = () => ignoreTypingAfterNothingOpened(LOOKS_UP_MS);

const KEYS = [
  { key: '↑ ↓', text: 'Choose a test' },
  { key: 'Space', text: 'Tick it' },
  { key: 'A', text: 'Approve' },
  { key: 'B', text: 'Send back' },
];

/**
 * The id under which a test is ticked. It changes with the test's values. So a test loses its tick when its values change, and
 * the approver has to look at it again.
 */
const tickOf = ({ labTestId, state }: LabTestView): string => state.latestId ?? labTestId;

const toggled = (id: string) => (ids: ReadonlySet<string>) => (ids.has(id) ? removeId(ids, id) : addIds(ids, id));

function mainStep([first, ...others]: readonly LabTestView[], ticked: number): string {
  if (ticked > 0) return `Approve ${ticked} ticked`;
  return others.length === 0 ? `Approve ${first?.test.shortCode}` : `Approve all ${others.length + 1} tests`;
}

function NoTest({ lines, refused }: Pick<ApprovalPanelProps, 'lines'> & { refused: number }) {
  const waiting = waitingTests(lines).length;
  const isReading = waiting > 0 && refused < waiting;
  const phase = useLoadPhase(isReading);
  if (isReading) return phase !== 'quiet' && <p className="text-muted">Reading the tests…</p>;
  if (waiting > 0) return <p className="text-muted">No waiting test could be read.</p>;
  const stages = lines.flatMap(({ tests }) => tests.map(({ shortCode, stage }) => `${shortCode}: ${stageText(stage)}`));
  return <p>No test of this invoice is waiting for approval. {joinWithDots(...stages)}</p>;
}
