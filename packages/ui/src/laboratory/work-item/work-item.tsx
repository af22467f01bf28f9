import type { WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { Notice, noteOpeningFailed, Page, PageChrome } from '@orvane/ui-kit';
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { GoOnContext } from '../../saving/use-leave-after-saves.ts';
import type { Leave } from '../../saving/use-leave-warning.ts';
import {
  entryFieldName,
  entryFieldOf,
  findEmptyOrFirstField,
  focusStop,
  isEmpty,
  listValueFieldsFrom,
} from '../entry/entry-stops.ts';
import { RunEntry } from '../runs/run-entry.tsx';
import { CollectStep } from './collect-step.tsx';
import { EnterResultsStep } from './enter-results-step.tsx';
import { FrontDeskInvoicePane } from './front-desk-invoice-pane.tsx';
import { LabView, type PaneTab } from './lab-view.tsx';
import type { OpenInvoice } from './open-invoice.ts';
import { PrintOrSendReportStep } from './print-or-send-report-step.tsx';
import { ReportHandoverPane } from './report-handover-pane.tsx';
import { ReviseStep } from './revise-step.tsx';
import { useTestViews } from './test-views.ts';
import { useLatestEarlierVisits } from './use-latest-earlier-visits.ts';
import { useNextStepFocus } from './use-next-step-focus.ts';
import { useWorkItem } from './use-work-item.ts';
import { powersOf } from './work-item-powers.ts';
import { chooseOpeningStep, type WorkItemStart, type WorkItemStep } from './work-item-steps.ts';

/** The props that a screen receives and passes on to the open invoice. */
type WorkItemScreen = {
  api: Bridge;
  permissions: readonly string[];
  /** The id of the user who is logged in. */
  staffId: string;
  shell: ShellLink;
  now?: () => Date;
};

export type WorkItemProps = {
  screen: WorkItemScreen;
  /** The invoice's data, as the list has loaded it. */
  line: WorkInvoiceLine;
  timeZone: string;
  /** Opens result entry with the focus in this lab test. */
  startTestId?: string | undefined;
  /** The invoice opens with this task, such as collecting samples. */
  start?: WorkItemStart | undefined;
  /**
   * Called after every change to the invoice. The parent component must then load the invoice again and pass it as the new
   * `line`.
   */
  onChanged: () => void;
  /** Moves the focus back to the list. If `id` is given, only the row of that invoice may get the focus. */
  onLeaveToList?: (id?: string) => void;
  /** The name of the screen on which the invoice is opened, such as "Reports". */
  title?: string;
  /**
   * Changing this number moves the focus to the invoice's next task, or to the payments if `view` is 'desk'. With 0, the focus
   * stays.
   */
  focusAsk?: number;
  /**
   * Called with the kind of the open step, or null if the invoice itself is shown or has been closed. The step 'run' needs the
   * whole width, so the screen can then hide its list.
   */
  onStepChange?: (step: WorkItemStep['kind'] | null) => void;
  /**
   * A ref into which this component puts a function. The list beside the invoice must call that function to open another invoice.
   * The function first warns the user if typed text isn't saved.
   */
  leaveRef?: Ref<Leave>;
  /**
   * Who uses the view: 'lab' is for the people who run the tests, 'desk' for the front desk, and 'report' for users who give
   * reports to patients.
   */
  view?: 'lab' | 'desk' | 'report';
  /** Whether users of the view 'lab' speak to patients on this screen. See `LineTests`. */
  speaksToPatients?: boolean;
};

const currentTime = () => new Date();

// Only screen readers get the title here, because the screen already shows it.
const IN_PANE = { titleShown: false };

/**
 * Shows an invoice beside the list that it was opened from. Use the invoice's id as `key`, because the state belongs to one
 * invoice.
 */
export function WorkItem({
  screen,
  line,
  timeZone,
  startTestId,
  start,
  onChanged,
  onLeaveToList,
  title = 'Worklist',
  focusAsk = 1,
  onStepChange,
  leaveRef,
  view = 'lab',
  speaksToPatients = false,
}: WorkItemProps) {
  const { api, permissions, staffId, shell, now = currentTime } = screen;
  const powers = useMemo(() => powersOf(permissions), [permissions]);
  const [opening] = useState(() => chooseOpeningStep(line, { start, startTestId, powers }));
  const [tab, setTab] = useState<PaneTab>('Tests');
  const pane = useRef<HTMLDivElement>(null);
  const tests = useRef<HTMLDivElement>(null);
  const leadToRow = () => onLeaveToList?.(line.patientInvoiceId);
  const askForCursor = useNextStepFocus(tests, line, leadToRow);
  const work = useWorkItem({
    pane,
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
  // Reads the earlier visits last, because the back end answers one request at a time. The visible data is needed first.
  const [readsVisits, readVisits] = useState(false);
  if (!readsVisits && !isDesk && (isRead || !showsTests)) readVisits(true);
  const history = useLatestEarlierVisits(api, line.patientInvoiceId, readsVisits);
  useImperativeHandle(leaveRef, () => leave.leaveFor);
  useToldStep(step?.kind ?? null, onStepChange);
  // At the front desk, the payments get the focus after a step, such as printing the report, is closed. If the user can't see
  // payments, the list of invoices gets the focus.
  const isBack = step === null && isDesk && !powers.readsMoneySetup;
  useLostFocus(isBack, () => isBack && onLeaveToList?.());
  useScreenKeys(pane, event => {
    // If a view such as result entry is open, it handles Esc itself.
    if (step === null && event.key === 'Escape') onLeaveToList?.();
  });

  /** The name of the value field that had the focus last. */
  const lastStop = useRef<string>(null);
  /**
   * If the focus is in the invoice list, moves it to the next value to enter. If the focus is elsewhere, moves it only to this
   * invoice's row in the list. So users who are still typing in the search box can't change a value by mistake.
   */
  function goBackToValue() {
    if (!pane.current) return;
    const following = listValueFieldsFrom(pane.current, lastStop.current);
    const value = following.find(isEmpty) ?? following[0] ?? findEmptyOrFirstField(pane.current);
    if (!value) return;
    if (document.activeElement?.matches('[data-row]')) focusStop(value);
    else leadToRow();
  }
  const askedBefore = useRef(focusAsk > 0 ? null : 0);
  const takeAsk = useEffectEvent(() => {
    const isOpening = askedBefore.current === null;
    askedBefore.current = focusAsk;
    if (step === null) return askForCursor();
    // An open step, such as collecting samples, takes the focus itself when it appears.
    if (isOpening) return;
    noteOpeningFailed();
    goBackToValue();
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
    stopped: leave.warning && <Notice tone="problem">{leave.warning}</Notice>,
  };

  function shown() {
    switch (step?.kind) {
      case 'enter':
        return <EnterResultsStep invoice={invoice} step={step} />;
      case 'revise':
        return <ReviseStep invoice={invoice} labTestId={step.labTestId} />;
      case 'report':
        return <PrintOrSendReportStep invoice={invoice} step={step} />;
      case 'collect':
        // At the front desk, samples are collected in a dialog of `FrontDeskInvoicePane` instead.
        if (!isDesk) return <CollectStep invoice={invoice} step={step} focusAsk={focusAsk + Number(!work.isFirstStep)} />;
    }
    if (isDesk) return <FrontDeskInvoicePane invoice={invoice} title={title} focusAsk={focusAsk} />;
    if (view === 'lab') {
      return <LabView invoice={invoice} tab={tab} onTab={setTab} tests={tests} speaksToPatients={speaksToPatients} />;
    }
    return (
      <ReportHandoverPane
        invoice={invoice}
        tab={tab === 'Results over time' ? tab : 'Report'}
        onTab={chosen => setTab(chosen === 'Report' ? 'Tests' : chosen)}
        focusAsk={focusAsk}
      />
    );
  }

  return (
    <GoOnContext value={leave}>
      {step?.kind === 'run' ? (
        <div inert={leave.isWaiting} className="h-full">
          <RunEntry
            api={api}
            testId={step.testId}
            shell={shell}
            canChangeSource={powers.changesSources}
            leaveRef={leave.leaveOpenStep}
            onDraft={shell.reportDraft}
            onClose={() => work.finish()}
          />
        </div>
      ) : (
        <PageChrome value={IN_PANE}>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: it only notes which value has the focus */}
          <div
            ref={pane}
            inert={leave.isWaiting}
            // Typing removes the warning about unsaved text. The next attempt to leave then shows a new warning.
            onInput={leave.forget}
            onFocus={({ target }) => {
              const stop = entryFieldOf(target);
              if (stop) lastStop.current = entryFieldName(stop);
            }}
            className="-m-3 h-[calc(100%+1.5rem)]"
          >
            <Page title={title}>{shown()}</Page>
          </div>
        </PageChrome>
      )}
      {leave.question}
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
