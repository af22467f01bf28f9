import { useLayoutEffect } from 'react';
import type { DayRange } from '../../report-days.ts';
import type { ReportProps } from '../report-props.ts';
import { useReportForDays } from '../use-report-for-days.ts';

/**
 * `onRead` tells whether the table has loaded. `onRetry` is called when the user clicks "Try again", so that the tiles above can
 * reload too.
 */
export type SalesViewProps = ReportProps & { onRead: (isRead: boolean) => void; onRetry: () => void };

export function useSalesReport<Data>(props: SalesViewProps, load: (days: DayRange) => Promise<Data>) {
  const report = useReportForDays(props, load);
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
