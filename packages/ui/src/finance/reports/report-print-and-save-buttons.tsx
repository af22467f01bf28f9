import type { TabularReport } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import type { TableMeta } from '@orvane/templates/table';
import { InPageActions } from '../../look/page-slots.tsx';
import { ExportBar } from '../export-bar.tsx';
import type { DayRange } from '../report-days.ts';
import { tableMeta } from '../table-meta.ts';
import type { Report } from '../use-report.ts';

type ReportPrintAndSaveButtonsProps<Data> = {
  api: Bridge;
  /** The days that the report covers, or null if it doesn't depend on days. */
  range: DayRange | null;
  timeZone: string;
  report: Pick<Report<Data>, 'data' | 'readAt'>;
  table: (data: Data, meta: TableMeta) => TabularReport;
};

/** Shows the buttons to print or save the report, next to the date picker. Shows nothing until the report has loaded. */
export function ReportPrintAndSaveButtons<Data>(props: ReportPrintAndSaveButtonsProps<Data>) {
  const { api, range, timeZone, report, table } = props;
  const { data, readAt } = report;
  if (data === null) return null;
  return (
    <InPageActions>
      <ExportBar api={api} period={range} table={() => table(data, tableMeta(range, timeZone, readAt))} />
    </InPageActions>
  );
}
