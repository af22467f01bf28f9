/*
 * Holds the chosen view and the report for the selected days, and hands that report to whichever
 * tab is shown. The report is kept above the tabs, so the figures, tables and problem message of
 * both views come from the same state.
 */
import { PillTabs } from '@orvane/ui-kit';
import { useState } from 'react';
import { ReportProblem } from '../report-problem.tsx';
import { DiscountsTab } from './discounts-tab.tsx';
import { RefundsTab } from './refunds-tab.tsx';
import type { ReportProps } from './report-props.ts';
import { tableLoadingState, useReportForDays } from './use-report-for-days.ts';

const DISCOUNTS_VIEWS = ['Discounts', 'Refunds and cancellations'] as const;

/** The report on discounts, refunds and cancellations. Both tabs use the same request. */
export function DiscountsRefundsReport(props: ReportProps) {
  const { api, range, timeZone, shell } = props;
  const [view, setView] = useState<(typeof DISCOUNTS_VIEWS)[number]>('Discounts');
  const report = useReportForDays(props, days => api.discountsAndRefunds(days));
  // Must stay below the hooks, because React needs the same hooks in the same order on each
  // render.
  if (!range) return null;
  // A view other than 'Discounts' falls to RefundsTab, so a third view needs its own case.
  const Tab = view === 'Discounts' ? DiscountsTab : RefundsTab;
  return (
    <div className="grid gap-3">
      <PillTabs look="underline" label="Discounts and refunds views" tabs={DISCOUNTS_VIEWS} active={view} onChange={setView} />
      <ReportProblem problem={report.problem} onRetry={report.reload} />
      <Tab api={api} range={range} timeZone={timeZone} shell={shell} report={report} loading={tableLoadingState(range, report)} />
    </div>
  );
}
