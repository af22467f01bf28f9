import { useLayoutEffect } from 'react';
import type { DayRange } from '../../report-days.ts';
import type { ReportProps } from '../report-props.ts';
import { useDaysReport } from '../use-days-report.ts';

/**
 * `onRead` is called with whether the table has loaded. `onRetry` is called when the user clicks "Try again" in the table. It
 * repeats the separate request of the tiles above the table, if that failed too.
 */
export type SalesViewProps = ReportProps & { onRead: (isRead: boolean) => void; onRetry: () => void };

export function useSalesView<Data>(props: SalesViewProps, load: (days: DayRange) => Promise<Data>) {
  const report = useDaysReport(props, load);
  const { onRead, onRetry } = props;
  const isRead = report.data !== null;
  useLayoutEffect(() => {
    onRead(isRead);
    return () => onRead(false);
  }, [onRead, isRead]);
  const reload = () => {
    report.reload();
    onRetry();
  };
  return { ...report, reload };
}
