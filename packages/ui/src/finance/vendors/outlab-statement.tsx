// Lists the tests that the lab sent to an outside lab, so that the outside lab's invoice can be checked.
import type { VendorOutlabStatementLine } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { statementOrder, vendorOutlabStatementTable } from '@orvane/templates/table';
import { DataTable, Notice, Pill, type TableColumn } from '@orvane/ui-kit';
import { invoiceLink, PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { problemText } from '../../records/office-problems.ts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import { ExportBar, type ExportBarProps } from '../export-bar.tsx';
import type { DayRange } from '../report-days.ts';
import { ReportRange } from '../report-range.tsx';
import { FigureTiles } from '../side-column.tsx';
import { tableMeta } from '../table-meta.ts';
import { useDaysAnswer } from '../use-days-answer.ts';
import { useReportRange } from '../use-report-range.ts';

type Line = VendorOutlabStatementLine;

/** Sorts the lines by invoice day, newest first. Lines of the same day keep the order of the printed statement. */
export function sortOutlabLinesNewestFirst(lines: readonly Line[]): Line[] {
  // A Map keeps its keys in the order they were first added, so the groups follow the order of
  // `statementOrder`. Newest first therefore depends on that function returning the oldest day
  // first.
  const byDay = Map.groupBy(statementOrder(lines), line => line.patientInvoiceDay);
  // Reverses the days, not the lines. With A and B on the 1st and C on the 2nd, the result is C,
  // A, B; reversing the lines themselves would give C, B, A.
  return [...byDay.values()].reverse().flat();
}

type VendorOutlabStatementViewProps = {
  api: Pick<Bridge, 'vendorOutlabStatement'> & ExportBarProps['api'];
  outlab: { id: string; name: string };
  today: string;
  /**
   * Used only for the details of the exported table. The days on the screen are shown as the
   * server sent them.
   */
  timeZone: string;
  /** The range to show first. Without it, the statement shows the current month. */
  start?: DayRange | undefined;
  shell: ShellLink;
};

/**
 * The list of tests sent to one outside lab. Use the lab's id and `start` as the React key, so that the state resets when either
 * changes.
 */
export function VendorOutlabStatementView(props: VendorOutlabStatementViewProps) {
  const { api, outlab, today, timeZone, start, shell } = props;
  // `range` is null while the user enters an invalid custom range. The picker keeps its own state,
  // so the entry can still be corrected.
  const { range, picker } = useReportRange(today, start);
  // The request depends on both the days and the outside lab's id.
  const { answer, refusal } = useDaysAnswer(range, outlab.id, async days => {
    // Taken before the request is sent, so the exported table never claims to be newer than its
    // data.
    const readAt = new Date().toISOString();
    return { statement: await api.vendorOutlabStatement(outlab.id, days), readAt };
  });
  // Without an answer, `statement` is undefined. The export bar and the table are then left out,
  // while the figures and the date picker stay on the screen.
  const { statement, readAt = null } = answer ?? {};
  // These defaults make the figures show zeros until a statement has arrived.
  const { lines = [], totalPaise = 0, unpricedCount = 0 } = statement ?? {};
  return (
    <section aria-label="Statement" className="grid gap-3">
      <FigureTiles
        label="Statement figures"
        figures={[
          { label: 'Tests sent', value: lines.length },
          { label: 'Cost counted', value: formatRupees(totalPaise) },
          { label: 'Without a cost', value: unpricedCount, tone: unpricedCount > 0 ? 'warn' : 'neutral' },
        ]}
      />
      <div role="group" aria-label="Statement for" className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <ReportRange {...picker} />
        {statement && (
          <div className="ml-auto">
            <ExportBar
              api={api}
              period={range}
              table={() => vendorOutlabStatementTable(statement, tableMeta(range, timeZone, readAt))}
            />
          </div>
        )}
      </div>
      {refusal !== null && <Notice tone="problem">{problemText(refusal, ENTRY_PROBLEMS)}</Notice>}
      {statement && (
        <DataTable
          label={`${statement.vendorName} statement`}
          columns={columnsFor(shell)}
          rows={sortOutlabLinesNewestFirst(lines)}
          rowKey={line => line.labTestId}
          totals={{
            label: 'Statement totals',
            cells: {
              date: 'Total',
              patient: (
                <>
                  {count(lines.length, 'test', 'tests')}{' '}
                  {unpricedCount > 0 && <span className="text-warn">{unpricedCount} without a cost</span>}
                </>
              ),
              cost: <span className="text-warn">{formatRupees(totalPaise)}</span>,
            },
          }}
          pageSize={0}
          fill={false}
          empty={`Nothing was sent to ${statement.vendorName} in these days.`}
        />
      )}
    </section>
  );
}

/**
 * Sorts tests without a cost as if they cost less than all others. If this returned null, the table would show them last in both
 * sort directions.
 */
const sortCost = (costPaise: number | null) => costPaise ?? -1;

/**
 * Only null means that the cost is missing. A cost of 0 is a real cost and is shown as an amount.
 */
const costText = ({ costPaise }: Line) => (costPaise === null ? 'no cost' : formatRupees(costPaise));

/**
 * A function rather than a constant, because the invoice column needs `shell` to build the link
 * that opens an invoice.
 */
const columnsFor = (shell: ShellLink): TableColumn<Line>[] => [
  {
    key: 'date',
    header: 'Date',
    width: '6.5rem',
    cell: line => <span className="whitespace-nowrap">{line.patientInvoiceDay}</span>,
    text: line => line.patientInvoiceDay,
    sortValue: line => line.patientInvoiceDay,
  },
  { key: 'patient', header: 'Patient', wrap: true, cell: line => line.patientName, sortValue: line => line.patientName },
  {
    key: 'invoice',
    header: 'Invoice no',
    width: '6rem',
    // The cell is a component, so `text` and `sortValue` below give the plain invoice number
    // separately.
    cell: ({ patientInvoiceId: id, patientInvoiceNumber: number }) => (
      <PatientInvoiceRef number={number} open={invoiceLink(shell, { id, number })} />
    ),
    text: line => line.patientInvoiceNumber,
    sortValue: line => line.patientInvoiceNumber,
  },
  {
    key: 'test',
    header: 'Test',
    wrap: true,
    // The line of a cancelled invoice stays in the list and is marked, so that it can still be
    // compared with the outside lab's invoice.
    cell: line => (
      <>
        {line.testName} {line.patientInvoiceCancelled && <Pill tone="late">Invoice cancelled</Pill>}
      </>
    ),
    // Repeats in plain text what the cell shows, including the mark for a cancelled invoice.
    // Change both together.
    text: line => line.testName + (line.patientInvoiceCancelled ? ' · Invoice cancelled' : ''),
    // Leaves out the cancelled mark, so that all lines of one test sort together.
    sortValue: line => line.testName,
  },
  {
    key: 'cost',
    header: 'Cost',
    align: 'end',
    width: '6.25rem',
    cell: line => <span className="text-warn tabular-nums">{costText(line)}</span>,
    text: costText,
    // With costs of null, 0 and 500, the sort values are -1, 0 and 500. Ascending order starts
    // with the missing cost, and a cost of 0 stays distinct from it.
    sortValue: line => sortCost(line.costPaise),
  },
];
