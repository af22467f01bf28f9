import type { WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { endOpening, Notice, Page, PageChrome, UnopenedRecordName } from '@orvane/ui-kit';
import { type Ref, useContext, useEffect, useEffectEvent, useImperativeHandle, useMemo, useRef, useState } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { NotOpened } from '../../saving/not-opened.tsx';
import { GoOnContext } from '../../saving/use-go-on.ts';
import { firstToFill, focusStop, isEmpty, nameOfStop, stopOf, valuesFrom } from '../entry/entry-stops.ts';
import { RunEntry } from '../runs/run-entry.tsx';
import { CollectStep } from './collect-step.tsx';
import { DeskView } from './desk-view.tsx';
import { EnterStep } from './enter-step.tsx';
import { LabView, type PaneTab } from './lab-view.tsx';
import type { LeaveWorkItem } from './leave-work-item.ts';
import type { OpenInvoice } from './open-invoice.ts';
import { ReportStep } from './report-step.tsx';
import { ReportView } from './report-view.tsx';
import { ReviseStep } from './revise-step.tsx';
import { useTestViews } from './test-views.ts';
import { useNextStepFocus } from './use-next-step-focus.ts';
import { usePatientVisits } from './use-patient-visits.ts';
import { useWorkItem } from './use-work-item.ts';
import { powersOf } from './work-item-powers.ts';
import { firstStep, type WorkItemStart, type WorkItemStep } from './work-item-steps.ts';

export type WorkItemProps = {
  api: Bridge;
  /** A new one shows the invoice as it is by now. */
  line: WorkInvoiceLine;
  /** The lab's. */
  timeZone: string;
  permissions: readonly string[];
  /** Who is logged in. */
  staffId: string;
  now?: () => Date;
  /** Opens result entry with the cursor in this test. */
  startTestId?: string | undefined;
  /** Opens on this step. */
  start?: WorkItemStart | undefined;
  /** After every change made here: the list reads itself again and hands down the new line. */
  onChanged: () => void;
  /** Hands the keyboard back to the list; given this invoice's id, to its row alone. */
  onLeaveToList?: (id?: string) => void;
  shell: ShellLink;
  /** The screen's name. */
  title?: string;
  /** Each one above 0 brings the cursor to the next step. */
  focusAsk?: number;
  /** Null while the invoice itself shows, and once it closes. A run takes the whole width. */
  onStepChange?: (step: WorkItemStep['kind'] | null) => void;
  /** Asked before the list opens another invoice. */
  leaveRef?: Ref<LeaveWorkItem>;
  /** Who looks at it: the bench, the front desk, or whoever gives reports. */
  view?: 'lab' | 'desk' | 'report';
  /** Of the bench's view. */
  firstTab?: 'Tests' | 'Invoice';
};

const currentTime = () => new Date();

// The frame around the screen keeps its slots to itself: what the invoice says in its header stays in the pane.
const IN_PANE = { titleShown: false };

/** One invoice as the lab works on it, beside the list that it was opened from. Its owner makes it anew for each invoice. */
export function WorkItem({
  api,
  line,
  timeZone,
  permissions,
  staffId,
  now = currentTime,
  startTestId,
  start,
  onChanged,
  onLeaveToList,
  shell,
  title = 'Worklist',
  focusAsk = 1,
  onStepChange,
  leaveRef,
  view = 'lab',
  firstTab = 'Tests',
}: WorkItemProps) {
  const powers = useMemo(() => powersOf(permissions), [permissions]);
  const [opening] = useState(() => firstStep(line, { start, startTestId, powers }));
  const [tab, setTab] = useState<PaneTab>(firstTab === 'Invoice' ? 'Patient and invoice' : 'Tests');
  const pane = useRef<HTMLDivElement>(null);
  const tests = useRef<HTMLDivElement>(null);
  const leadToRow = () => onLeaveToList?.(line.patientInvoiceId);
  const askForCursor = useNextStepFocus(tests, line, leadToRow);
  const work = useWorkItem({
    api,
    line,
    staffId,
    now,
    firstStep: opening,
    fromList: start !== undefined,
    onChanged,
    onLeaveToList,
    shell,
    askForCursor,
  });
  const { step, leave } = work;
  const isDesk = view === 'desk';
  const showsTests = powers.seesWork && (step === null ? !isDesk : step.kind === 'collect');
  const { views, isRead, readAgain } = useTestViews(api, line, showsTests);
  // The earlier visits wait for what shows first, since the back end answers one reading after another.
  const [readsVisits, readVisits] = useState(false);
  if (!readsVisits && !isDesk && (isRead || !showsTests)) readVisits(true);
  const history = usePatientVisits(api, line.patientInvoiceId, readsVisits);
  useImperativeHandle(leaveRef, () => leave.leaveFor);
  const unopenedAround = useContext(UnopenedRecordName);
  useToldStep(step?.kind ?? null, onStepChange);
  // Elsewhere the tests take the focus up, or the money.
  const isBack = step === null && isDesk && !powers.readsMoneySetup;
  useLostFocus(isBack, () => isBack && onLeaveToList?.());
  useScreenKeys(pane, event => {
    // In a step the key belongs to the step.
    if (step === null && event.key === 'Escape') onLeaveToList?.();
  });

  /** The value that was open last. */
  const lastStop = useRef<string>(null);
  /**
   * Into the open values from the invoice's own row alone, where others lead first: whoever gave a search up may type on at once, and
   * for somebody else. Answers false where no value is open.
   */
  function goBackToValue(): boolean {
    if (!pane.current) return false;
    const following = valuesFrom(pane.current, lastStop.current);
    const value = following.find(isEmpty) ?? following[0] ?? firstToFill(pane.current);
    if (!value) return false;
    if (document.activeElement?.matches('[data-row]')) focusStop(value);
    else leadToRow();
    return true;
  }
  const askedBefore = useRef(focusAsk > 0 ? null : 0);
  const takeAsk = useEffectEvent(() => {
    const isOpening = askedBefore.current === null;
    askedBefore.current = focusAsk;
    if (!isOpening && step !== null) {
      endOpening();
      if (goBackToValue()) return;
    }
    askForCursor();
  });
  useEffect(() => {
    if (focusAsk !== 0 && askedBefore.current !== focusAsk) takeAsk();
  }, [focusAsk]);

  const invoice: OpenInvoice = {
    api,
    line,
    timeZone,
    now,
    staffId,
    powers,
    work,
    views,
    readTestsAgain: readAgain,
    onChanged,
    onLeaveToList: () => onLeaveToList?.(),
    shell,
    history,
    stopped: (
      <>
        <NotOpened />
        {leave.stopped && <Notice tone="problem">{leave.stopped}</Notice>}
      </>
    ),
  };

  function shown() {
    switch (step?.kind) {
      case 'enter':
        return <EnterStep invoice={invoice} step={step} />;
      case 'revise':
        return <ReviseStep invoice={invoice} labTestId={step.labTestId} />;
      case 'report':
        return <ReportStep invoice={invoice} step={step} />;
      case 'collect':
        // The front desk's stands over its invoice.
        if (!isDesk) return <CollectStep invoice={invoice} focusAsk={focusAsk + Number(!work.isFirstStep)} />;
    }
    if (isDesk) return <DeskView invoice={invoice} title={title} focusAsk={focusAsk} />;
    if (view === 'lab') return <LabView invoice={invoice} tab={tab} onTab={setTab} tests={tests} />;
    return (
      <ReportView
        invoice={invoice}
        tab={tab === 'Results over time' ? tab : 'Report'}
        onTab={chosen => setTab(chosen === 'Report' ? 'Tests' : chosen)}
        focusAsk={focusAsk}
      />
    );
  }

  return (
    <GoOnContext value={leave.within}>
      <UnopenedRecordName value={leave.unopened ?? unopenedAround}>
        {step?.kind === 'run' ? (
          <div inert={leave.isWaiting} className="h-full">
            <RunEntry
              api={api}
              testId={step.testId}
              canChangeSource={powers.changesSources}
              leaveRef={leave.holdStep}
              onDraft={shell.reportDraft}
              onClose={() => work.finish()}
            />
          </div>
        ) : (
          <PageChrome value={IN_PANE}>
            {/* biome-ignore lint/a11y/noStaticElementInteractions: it hears which value has the cursor */}
            <div
              ref={pane}
              inert={leave.isWaiting}
              // Typing on takes the warning back: the same choice an hour later must warn again.
              onInput={leave.forget}
              onFocus={({ target }) => {
                const stop = stopOf(target);
                if (stop) lastStop.current = nameOfStop(stop);
              }}
              className="-m-3 h-[calc(100%+1.5rem)]"
            >
              <Page title={title}>{shown()}</Page>
            </div>
          </PageChrome>
        )}
      </UnopenedRecordName>
    </GoOnContext>
  );
}

function useToldStep(kind: WorkItemStep['kind'] | null, onStepChange: WorkItemProps['onStepChange']) {
  const tell = useEffectEvent((kind: WorkItemStep['kind'] | null) => onStepChange?.(kind));
  useEffect(() => {
    tell(kind);
  }, [kind]);
  useEffect(() => () => tell(null), []);
}
