/*
 * Puts the sales totals, the tabs and the table of the selected view on one page. The totals and
 * the table load with separate requests, so either can fail alone. The view reports through
 * `onRead` whether its table has loaded, which decides where an error of the totals is shown.
 * Through `onRetry`, a retry in the table also repeats the request for the totals, but only if
 * that one failed.
 */
import { PillTabs } from '@orvane/ui-kit';
import { type ComponentType, useState } from 'react';
import { ReportProblem } from '../../report-problem.tsx';
import type { ReportProps } from '../report-props.ts';
import { useReportForDays } from '../use-report-for-days.ts';
import { DepartmentSalesView } from './department-sales-view.tsx';
import { PerformanceView } from './performance-view.tsx';
import { SalesGroups } from './sales-groups.tsx';
import { SalesTiles } from './sales-tiles.tsx';
import type { SalesViewProps } from './use-sales-report.ts';

/**
 * The tabs appear in this order. `SalesViewName` is derived from the list, so a name added here
 * without a component in `VIEWS` is a type error.
 */
const SALES_VIEWS = ['By department', 'By doctor', 'By client', 'By test', 'By channel', 'By tag'] as const;
type SalesViewName = (typeof SALES_VIEWS)[number];

/**
 * These components are created once, outside `SalesReport`. If they were created during rendering,
 * React would see a new component type each time and mount the view again, losing its state.
 */
const VIEWS: Readonly<Record<SalesViewName, ComponentType<SalesViewProps>>> = {
  'By department': DepartmentSalesView,
  'By doctor': props => <PerformanceView {...props} kind="patient-invoice-doctor" />,
  'By client': props => <PerformanceView {...props} kind="client" />,
  'By test': props => <PerformanceView {...props} kind="test" />,
  'By channel': props => <SalesGroups {...props} groupBy="patient-invoice-channel" />,
  'By tag': props => <SalesGroups {...props} groupBy="tag" />,
};

/** The sales report: total figures, and a table that groups the sales in the selected way. */
export function SalesReport(props: ReportProps) {
  const [view, setView] = useState<SalesViewName>('By department');
  // The setter is passed to the view as `onRead`. React keeps it the same between renders, so the
  // effect in `useSalesReport` that depends on it doesn't run again needlessly.
  const [viewIsRead, setViewIsRead] = useState(false);
  // The selected view isn't passed to the hook, so switching tabs doesn't reload the totals.
  const totals = useReportForDays(props, days => props.api.salesSummary({ ...days, groupBy: 'none' }));
  const View = VIEWS[view];
  return (
    <div className="grid gap-3">
      <SalesTiles total={totals.data?.total ?? null} />
      {/* Shows the error of the totals only if the table below has loaded. Otherwise the table shows an error itself. */}
      {viewIsRead && <ReportProblem problem={totals.problem} onRetry={totals.reload} />}
      <PillTabs look="underline" label="Sales views" tabs={SALES_VIEWS} active={view} onChange={setView} />
      <View key={view} {...props} onRead={setViewIsRead} onRetry={() => totals.problem !== null && totals.reload()} />
    </div>
  );
}
