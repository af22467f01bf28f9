import type { CollectionStatement } from '@orvane/contracts';
import { collectionStatementTable } from '@orvane/templates/table';
import { DataTable, type DataTableProps, Section } from '@orvane/ui-kit';
import { InPageActions } from '../../look/page-slots.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { ExportBar, type ExportBarProps } from '../export-bar.tsx';
import type { DayRange } from '../report-days.ts';
import { tableMeta } from '../table-meta.ts';
import {
  cancelledColumns,
  countAndRemovalColumns,
  countAndRemovalRows,
  invoiceColumns,
  laterPaymentColumns,
} from './statement-columns.tsx';
import { StatementFigures } from './statement-figures.tsx';

export type StatementViewProps = {
  api: ExportBarProps['api'];
  statement: CollectionStatement;
  period: DayRange;
  timeZone: string;
  /** Opens invoices. Without it, the invoice numbers are plain text instead of links. */
  shell?: ShellLink;
  /** Whether to show the summary tiles above the tables. Some pages show them elsewhere. */
  figures?: boolean;
  /** When the statement was loaded. */
  readAt: string | null;
  /** The computer's name, if the statement covers only this computer. The printed title contains it. */
  computerName?: string | undefined;
};

/** Shows what was billed and collected, and how much cash should be in the drawer. */
export function StatementView(props: StatementViewProps) {
  const { api, statement, period, timeZone, shell, figures = true, readAt, computerName } = props;
  const { invoices, pendingCollected, cancelled, summary } = statement;
  return (
    <div className="grid gap-4">
      <InPageActions>
        <ExportBar
          api={api}
          period={period}
          table={() => collectionStatementTable(statement, tableMeta(period, timeZone, readAt), computerName)}
        />
      </InPageActions>
      {figures && <StatementFigures summary={summary} />}
      <Lines
        label="Invoices"
        columns={invoiceColumns(shell)}
        rows={invoices.filter(invoice => !invoice.cancelled)}
        rowKey={row => row.patientInvoiceId}
        empty="No invoices in these days."
      />
      <Lines
        label="Pending collected"
        columns={laterPaymentColumns(shell, timeZone)}
        rows={pendingCollected}
        rowKey={row => row.patientPaymentId}
        empty="No pending payment collected."
      />
      <Lines
        label="Cancelled"
        columns={cancelledColumns(shell)}
        rows={cancelled}
        rowKey={row => row.patientInvoiceId}
        empty="No invoice cancelled."
      />
      <Lines
        label="Cash counts and cash taken out"
        columns={countAndRemovalColumns(timeZone)}
        rows={countAndRemovalRows(statement)}
        rowKey={row => row.id}
        empty="No count and no cash taken out."
      />
    </div>
  );
}

type LinesProps<Row> = Pick<DataTableProps<Row>, 'label' | 'columns' | 'rows' | 'rowKey' | 'empty'>;

const Lines = <Row,>(props: LinesProps<Row>) => (
  <Section title={props.label}>
    <DataTable {...props} fill={false} />
  </Section>
);
