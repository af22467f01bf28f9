/*
 * Lays out an invoice for handing over its report: a side column with the report's state, money
 * and hand-overs, and a main area with either the tests or the values over time. The side column
 * combines fields of `line` with records that are read separately, so parts of it fill in later.
 * The parent holds the chosen tab and the request for focus. After a report is given, `GiveReport`
 * tells the parent through `onChanged`, and a new `line` object makes the records load again.
 */
import { KeyBar, PillTabs } from '@orvane/ui-kit';
import { useMemo } from 'react';
import { previousValues } from './earlier-values.ts';
import { InvoiceCard } from './invoice-card.tsx';
import { InvoiceTestsHistory, revisionsOf } from './invoice-tests-history.tsx';
import { LineTests } from './line-tests.tsx';
import { WorkMessages } from './notices.tsx';
import type { OpenInvoice } from './open-invoice.ts';
import { PaneColumns, PaneHead, SidePart, SideParts } from './pane-columns.tsx';
import { GiveReport } from './print-or-send-report-step.tsx';
import {
  GivenReports,
  NotDoneButBilled,
  Owed,
  omitRevisionsBeforeFirstReport,
  ReleasedTestsSummary,
  RevisedSinceGiven,
  reportState,
  useInvoiceRecords,
} from './report-status.tsx';
import { ResultsOverTime } from './results-over-time.tsx';
import { Headline } from './status-column.tsx';
import { NO_LINE_POWERS } from './work-item-powers.ts';

export const REPORT_TABS = ['Report', 'Results over time'] as const;

/**
 * Follows from the labels above, which are both the text of the tabs and their values. The pane
 * compares with 'Report' and shows the values over time for anything else, so a further tab also
 * needs its own branch there.
 */
type ReportTab = (typeof REPORT_TABS)[number];

type ReportViewProps = {
  invoice: OpenInvoice;
  tab: ReportTab;
  onTab: (tab: ReportTab) => void;
  /** The parent passes a new number above 0 to move the focus to the button that prints, sends or hands over the report. */
  focusAsk: number;
};

/** The view of an invoice for users who hand over reports to patients. */
export function ReportHandoverPane({ invoice, tab, onTab, focusAsk }: ReportViewProps) {
  const { api, line, timeZone, now, powers, work, views, history } = invoice;
  // One read serves the unrefunded tests, the corrections and the list of given reports. It is
  // repeated for each new `line` object, so the parent must keep the same object while nothing has
  // changed.
  const handovers = useInvoiceRecords(api, line);
  const previous = useMemo(() => previousValues(history, timeZone, views), [history, timeZone, views]);
  // Until the hand-overs are loaded, the list of corrections shows all of them. Those made before
  // the first report drop out afterwards.
  const isRevised = line.revisedSincePatientInvoiceHandover;
  // `NotDoneButBilled` stands below `Owed` because it appears only after loading. Above it, it
  // would push the payment button down just as someone clicks.
  return (
    <PaneColumns
      sideLabel="Report status"
      room="slim"
      side={
        <>
          <SideParts>
            <Headline look={isRevised ? 'text-soon' : ''}>{reportState(line)}</Headline>
            <ReleasedTestsSummary line={line} />
            <Owed line={line} onTakePayment={powers.takesPayments ? work.openMoney : undefined} />
            <NotDoneButBilled line={line} records={handovers.view?.records} />
            {isRevised && (
              <RevisedSinceGiven
                revisions={omitRevisionsBeforeFirstReport(revisionsOf(line, views), handovers.view?.handovers)}
                timeZone={timeZone}
              />
            )}
            <GivenReports line={line} read={handovers} now={now()} timeZone={timeZone} />
            <SidePart title="History">
              <InvoiceTestsHistory line={line} timeZone={timeZone} views={views} />
            </SidePart>
          </SideParts>
          <GiveReport invoice={invoice} focusAsk={focusAsk} hearsRow />
        </>
      }
    >
      <PaneHead>
        <WorkMessages invoice={invoice} />
        <InvoiceCard line={line} timeZone={timeZone} now={now()} />
      </PaneHead>
      <KeyBar label="Report keys" keys={[{ key: '↑ ↓', text: 'Move' }]} />
      <PillTabs label="Report views" tabs={REPORT_TABS} active={tab} onChange={onTab} look="underline" />
      {tab === 'Report' ? (
        <LineTests
          api={api}
          line={line}
          timeZone={timeZone}
          powers={NO_LINE_POWERS}
          views={views}
          onChanged={invoice.onChanged}
          valuesOpen
          previous={previous}
        />
      ) : (
        <ResultsOverTime api={api} line={line} history={history} timeZone={timeZone} />
      )}
    </PaneColumns>
  );
}
