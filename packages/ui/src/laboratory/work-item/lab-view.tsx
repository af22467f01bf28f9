/*
 * Builds the pane in which lab staff work on one open invoice: a side column with its status,
 * history and next steps, and a main part with the invoice card and three tabs. benchSteps and
 * benchTestActions compare the user's powers with the state of the line and return callbacks, most
 * of which open a step through the invoice's work object. LabView places those callbacks on
 * buttons and hands them to the table of tests. The active tab belongs to the caller, which is
 * told of a change through onTab.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import { Button, KeyBar, mainButton, PillTabs, sideButton } from '@orvane/ui-kit';
import { type Ref, useRef } from 'react';
import { isInvoiceCancelled, toCollect } from '../../invoice-lists/board-status.ts';
import { formatRupees } from '../../words/money-text.ts';
import { idsOf } from '../id-sets.ts';
import { PatientTab } from '../patient/patient-tab.tsx';
import { findTestsOfLaterSamples } from '../samples/later-samples.ts';
import { InvoiceCard } from './invoice-card.tsx';
import { InvoiceFactsAndItems } from './invoice-facts-and-items.tsx';
import { InvoicePayments } from './invoice-payments.tsx';
import { InvoiceTestsHistory } from './invoice-tests-history.tsx';
import { LineTests, type TestSteps } from './line-tests.tsx';
import { WorkMessages } from './notices.tsx';
import type { OpenInvoice } from './open-invoice.ts';
import { PaneColumns, PaneHead, SideButtons, SidePart, SideParts } from './pane-columns.tsx';
import { GiveReport } from './print-or-send-report-step.tsx';
import { ResultsOverTime } from './results-over-time.tsx';
import { Headline, invoiceState, TestsByStatus } from './status-column.tsx';
import { enterStep, toEnter } from './work-item-steps.ts';

/**
 * These texts are both the labels of the tabs and the values that LabView compares with, so a
 * renamed tab has to be changed in those comparisons too.
 */
export const PANE_TABS = ['Tests', 'Patient and invoice', 'Results over time'] as const;

export type PaneTab = (typeof PANE_TABS)[number];

type BenchStep = { label: string; onTake: () => void };

/**
 * Asks for just the parts of an open invoice that the two functions below use, so they can be
 * called without building a whole one.
 */
type AtBench = Pick<OpenInvoice, 'line' | 'powers'> & {
  work: Pick<OpenInvoice['work'], 'openStepBy' | 'openMoney' | 'collectNow' | 'collecting'>;
};

/** The next steps that the user may take on an invoice, the most important one first. */
export function benchSteps({ line, powers, work }: AtBench): BenchStep[] {
  // A cancelled invoice has no next step, not even taking a balance that is still due.
  if (isInvoiceCancelled(line)) return [];
  // The order is the ranking that LabView relies on: the first step left becomes the main button.
  // If there is nothing to enter, but samples to collect and 35000 paise due, "Collect samples" is
  // the main button and "Take ₹350" the one beside it.
  const steps: (BenchStep | false)[] = [
    powers.enters &&
      toEnter(line).length > 0 && {
        label: 'Enter results',
        // No test is named here, unlike in the table of tests, where the row passes its own lab
        // test id to enterStep.
        onTake: () => work.openStepBy('Enter results', enterStep(line)),
      },
    powers.collects &&
      toCollect(line) && { label: 'Collect samples', onTake: () => work.openStepBy('Collect samples', { kind: 'collect' }) },
    powers.takesPayments &&
      work.openMoney !== undefined &&
      line.balanceDuePaise > 0 && { label: `Take ${formatRupees(line.balanceDuePaise)}`, onTake: work.openMoney },
  ];
  // Removes exactly false, so each condition above must be a boolean. A bare length would leave a
  // 0 in the list.
  return steps.filter(step => step !== false);
}

/** The actions that the user may take in the table of an invoice's tests. */
export function benchTestActions({ line, powers, work }: AtBench): TestSteps {
  // A cancelled invoice needs no more samples or values.
  const isAtWork = !isInvoiceCancelled(line);
  const mayCollect = powers.collects && isAtWork;
  // An action is undefined if the user may not take it. Revising and opening a run depend on the
  // power alone, so they remain for a cancelled invoice, while entering and collecting don't.
  return {
    revise: powers.revises ? labTestId => work.openStepBy('Revise', { kind: 'revise', labTestId }) : undefined,
    run: powers.enters ? testId => work.openStepBy('the same', { kind: 'run', testId }) : undefined,
    enter: powers.enters && isAtWork ? labTestId => work.openStepBy('the same', enterStep(line, labTestId)) : undefined,
    collect: mayCollect ? work.collectNow : undefined,
    collectMore: mayCollect ? how => work.openStepBy('the same', { kind: 'collect', ...how }) : undefined,
    collecting: work.collecting,
  };
}

type LabViewProps = {
  invoice: OpenInvoice;
  tab: PaneTab;
  onTab: (tab: PaneTab) => void;
  /** The element that contains the table of tests. */
  tests: Ref<HTMLDivElement>;
  speaksToPatients: boolean;
};

/** The view of an invoice for the staff who do its tests. */
export function LabView({ invoice, tab, onTab, tests, speaksToPatients }: LabViewProps) {
  const { api, line, timeZone, powers, views, readTestsAgain, onChanged } = invoice;
  // Read once per render, so that the invoice card and the search for later samples use the same
  // moment.
  const now = invoice.now();
  // benchSteps returns at most three steps, so at most one is left for the small buttons on the
  // invoice card. With no main step there is no side step either, which is why the side buttons
  // depend on the main one.
  const [main, side, ...small] = benchSteps(invoice);
  return (
    <PaneColumns
      sideLabel="Invoice status"
      side={
        <>
          <SideParts>
            <Headline>{invoiceState(line)}</Headline>
            <TestsByStatus line={line} />
            <SidePart title="History">
              <InvoiceTestsHistory line={line} timeZone={timeZone} views={views} />
            </SidePart>
          </SideParts>
          {main && (
            <SideButtons>
              {side && (
                <Button className={sideButton} onClick={side.onTake}>
                  {side.label}
                </Button>
              )}
              <Button className={mainButton} onClick={main.onTake}>
                {main.label}
              </Button>
            </SideButtons>
          )}
          <GiveReport invoice={invoice} />
        </>
      }
    >
      <PaneHead>
        <WorkMessages invoice={invoice} />
        <InvoiceCard
          line={line}
          timeZone={timeZone}
          now={now}
          actions={
            small.length > 0 &&
            small.map(({ label, onTake }) => (
              <Button key={label} size="sm" onClick={onTake}>
                {label}
              </Button>
            ))
          }
        />
      </PaneHead>
      <KeyBar
        label="Invoice keys"
        keys={[
          { key: '↑ ↓', text: 'Move in the list' },
          { key: 'Esc', text: 'To the list' },
        ]}
      />
      <PillTabs label="Invoice views" tabs={PANE_TABS} active={tab} onChange={onTab} look="underline" />
      {/* The table is only hidden while another tab is shown, so that its opened rows stay open. */}
      <div ref={tests} hidden={tab !== 'Tests'}>
        <LineTests
          api={api}
          line={line}
          timeZone={timeZone}
          powers={powers.linePowers}
          views={views}
          onChanged={() => {
            // A change in the table also asks for the tests to be read again. Saving a patient in
            // PatientAndInvoice calls onChanged alone.
            readTestsAgain();
            onChanged();
          }}
          steps={benchTestActions(invoice)}
          // After the first collection, the other samples are missing. The focus isn't moved to their buttons, because Enter pressed
          // by habit would record them.
          leftOut={idsOf(line.wasSampleCollected ? line.tests : findTestsOfLaterSamples(line.tests, now))}
          speaksToPatients={speaksToPatients}
        />
      </div>
      {tab === 'Patient and invoice' && <PatientAndInvoice invoice={invoice} />}
      {tab === 'Results over time' && <ResultsOverTime api={api} line={line} history={invoice.history} timeZone={timeZone} />}
    </PaneColumns>
  );
}

/**
 * Exists only while its tab is shown, so leaving the tab discards the history kept below, and
 * coming back starts anew. The payments get the line as their version and are read again when a
 * new line object arrives. Seeing the money and opening its page are separate powers: without the
 * second, the section is shown without its button.
 */
function PatientAndInvoice({ invoice }: { invoice: OpenInvoice }) {
  const { api, line, timeZone, powers, work, onChanged } = invoice;
  // A ref and not state, because the earlier invoices are needed only when a report is opened, and
  // storing them shouldn't cause a render.
  const earlier = useRef<readonly WorkInvoiceLine[]>([]);
  function openReport(id: string) {
    // Looks the invoice up to get its number, which the report step needs besides the id. If the
    // id isn't among the earlier invoices, for example before any history has arrived, nothing
    // opens.
    const visit = earlier.current.find(({ patientInvoiceId }) => patientInvoiceId === id);
    if (visit) work.openStepBy('Print or send report', { kind: 'report', start: 'print', earlier: { id, number: visit.number } });
  }
  return (
    <div className="grid gap-5">
      <PatientTab
        api={api}
        of={{ patientInvoiceId: line.patientInvoiceId }}
        timeZone={timeZone}
        onReport={powers.prints ? openReport : undefined}
        edit={powers.editsPatients ? api : undefined}
        onPatientSaved={onChanged}
        onHistory={history => {
          // Each new history replaces the one before, so openReport searches the latest.
          earlier.current = history.earlier;
        }}
      />
      <InvoiceFactsAndItems line={line} timeZone={timeZone} now={invoice.now()} />
      {powers.seesMoney && (
        <InvoicePayments
          api={api}
          patientInvoiceId={line.patientInvoiceId}
          timeZone={timeZone}
          version={line}
          onPayments={powers.opensMoney ? work.openMoney : undefined}
        />
      )}
    </div>
  );
}
