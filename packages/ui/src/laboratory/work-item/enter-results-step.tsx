/*
 * Lets staff type and submit the results of an open invoice's tests. The step reads everything
 * from the `OpenInvoice`, and `ResultEntry` does the typing, with requests that pass through
 * `useReportingBridge`. After a successful save or submit, the bridge calls the invoice's
 * `onChanged`. When nothing is left to enter, the step finishes with a message that names the
 * submitted tests.
 */
import type { LabTestView, LineTest } from '@orvane/application';
import { Button, useLatest } from '@orvane/ui-kit';
import { useMemo } from 'react';
import { dueTime } from '../../invoice-lists/board-status.ts';
import { formatReadyAt } from '../../words/time-text.ts';
import { ResultEntry } from '../entry/result-entry.tsx';
import { sampleName } from '../worklist/lab-board.ts';
import { InvoiceCard } from './invoice-card.tsx';
import type { OpenInvoice } from './open-invoice.ts';
import { PaneColumns } from './pane-columns.tsx';
import { StepHead } from './step-head.tsx';
import { nameIn, stepTimes } from './test-steps.ts';
import type { WorkItemStep } from './work-item-steps.ts';

type EnterStepProps = {
  invoice: OpenInvoice;
  step: Extract<WorkItemStep, { kind: 'enter' }>;
};

/** The page on which an invoice's results are typed, with the patient's name above them. */
export function EnterResultsStep({ invoice, step }: EnterStepProps) {
  const { line, timeZone, now, work } = invoice;
  const due = dueTime(line);
  // Passes no arguments on, so whatever a caller hands to `close` can't end up as the message of
  // `finish`.
  const close = () => work.finish();
  const api = useReportingBridge(invoice);

  function nothingLeft(labTestIds: string[]) {
    // The codes follow the order of the invoice, not that of `labTestIds`. For the ids of CBC and
    // LFT, the message is "Submitted CBC, LFT." if CBC is first on the invoice.
    const codes = line.tests.filter(({ labTestId }) => labTestIds.includes(labTestId)).map(({ shortCode }) => shortCode);
    work.finish(`Submitted ${codes.join(', ')}.`);
  }

  return (
    <PaneColumns>
      <StepHead invoice={invoice} here="Enter results" onUp={close}>
        <InvoiceCard
          line={line}
          timeZone={timeZone}
          now={now()}
          billedLine={false}
          facts={due === null ? [] : [{ label: 'Report due', value: formatReadyAt(due, now(), timeZone) }]}
        />
      </StepHead>
      <ResultEntry
        api={api}
        labTestIds={step.labTestIds}
        timeZone={timeZone}
        onClose={close}
        leaveRef={work.leave.leaveOpenStep}
        readOnly={!invoice.powers.enters}
        onDraft={invoice.shell.reportDraft}
        testNote={view => <TestNote view={view} test={testOf(invoice, view)} invoice={invoice} />}
        stack={{
          startAt: step.startAt,
          groupOf: view => outlabGroup(testOf(invoice, view)),
          onNothingLeft: nothingLeft,
        }}
      />
    </PaneColumns>
  );
}

/**
 * Undefined if the invoice's line has no test with this id, so callers must handle that.
 */
const testOf = ({ line }: OpenInvoice, { labTestId }: LabTestView) => line.tests.find(test => test.labTestId === labTestId);

/** Tests of an outside lab are listed under its name, after the tests of the lab's own departments. */
function outlabGroup(test: LineTest | undefined) {
  const source = test?.source;
  // The key uses the lab's id, so two labs with the same name still have different keys. A missing
  // test, a missing source or any other kind of source gives null.
  return source?.kind === 'outlab' ? { key: `outlab:${source.id}`, name: source.name } : null;
}

/**
 * Returns the requests needed for entering results. The returned object must stay the same between renders. Otherwise all tests
 * would be reloaded, and typed text would be lost.
 */
function useReportingBridge({ api, onChanged }: OpenInvoice) {
  // `onChanged` may be a new function on each render. Reading it through a ref keeps it out of the
  // dependencies below, so only a new `api` creates a new object.
  const latestOnChanged = useLatest(onChanged);
  return useMemo(() => {
    async function told<Answer>(answer: Promise<Answer>): Promise<Answer> {
      const record = await answer;
      // Runs only after the request has succeeded. If the request fails, the error goes to the
      // caller and `onChanged` isn't called. The ref is read after the wait, so a function from a
      // later render is used.
      latestOnChanged.current();
      return record;
    }
    // `test` is passed on without `told`, so loading a test doesn't report a change.
    return {
      test: api.test,
      save: (...sent: Parameters<typeof api.save>) => told(api.save(...sent)),
      submit: (...sent: Parameters<typeof api.submit>) => told(api.submit(...sent)),
    };
  }, [api, latestOnChanged]);
}

type TestNoteProps = { view: LabTestView; test: LineTest | undefined; invoice: OpenInvoice };

/** Shows which sample a test's values come from, and which analyser or outside lab does the test. */
function TestNote({ view, test, invoice: { now, timeZone, powers, work } }: TestNoteProps) {
  // If a sample was collected more than once, the last record counts. Without any such record, the
  // note shows the sample's name without a time.
  const collection = view.records.findLast(record => record.type === 'LabTestSampleCollected');
  return (
    <span className="flex flex-wrap items-center gap-x-3">
      <span title={collection && `Collected by ${nameIn(view, collection.collectedBy)}`}>
        {sampleName(view.test)}
        {collection && `, collected ${stepTimes([collection.collectedAt], now().toISOString(), timeZone)[0]}`}
      </span>
      {test?.source && <span>Runs on {test.source.name}</span>}
      {powers.enters && (
        <Button
          variant="text"
          size="xs"
          onClick={() => work.leave.leaveFor(() => work.openStep({ kind: 'run', testId: view.test.testId }))}
        >
          Run of {view.test.shortCode}
        </Button>
      )}
    </span>
  );
}
