import type { TabularReport } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import type { TableMeta } from '@orvane/templates/table';
import { InPageActions } from '../../look/page-slots.tsx';
import { ExportBar } from '../export-bar.tsx';
import type { DayRange } from '../report-days.ts';
import { tableMeta } from '../table-meta.ts';

type ReportPrintAndSaveButtonsProps = {
  api: Bridge;
  /** The days that the report covers, or null if it doesn't depend on days. */
  range: DayRange | null;
  timeZone: string;
  /** When the figures were loaded. Null if the printed report doesn't say this time. */
  readAt: string | null;
  table: (meta: TableMeta) => TabularReport;
};

/** Shows the buttons to print or save the report, next to the date picker. */
export const ReportPrintAndSaveButtons = ({ api, range, timeZone, readAt, table }: ReportPrintAndSaveButtonsProps) => (
  <InPageActions>
    <ExportBar api={api} period={range} table={() => table(tableMeta(range, timeZone, readAt))} />
  </InPageActions>
);
