/*
 * Draws the sales table by doctor, client or test with one set of code. `read` fetches the report
 * for the given kind and returns it in a common form, whose `figures` describe the columns and
 * whose rows hold values in the same order. Columns and totals are both built from `figures`, so a
 * new figure needs no change here unless its column should be tinted.
 */
import type { MoneyTint, TableColumn } from '@orvane/ui-kit';
import { OWED, totalCell } from '../../money-cells.tsx';
import { moneyColumn } from '../../money-column.tsx';
import { ReportProblem } from '../../report-problem.tsx';
import { ReportPrintAndSaveButtons } from '../report-print-and-save-buttons.tsx';
import type { ReportProps } from '../report-props.ts';
import { type Performance, type PerformanceKind, read } from './performance.ts';
import { SalesTableWithInvoices } from './sales-table-with-invoices.tsx';
import { SharePercent, shareColumn, shareOf } from './share-bar.tsx';
import { type SalesViewProps, useSalesReport } from './use-sales-report.ts';

/** The background colours of the columns, by their heading. */
const PERFORMANCE_TINTS: Readonly<Record<string, MoneyTint>> = {
  Net: 'in',
  Total: 'in',
  Amount: 'in',
  Collected: 'in',
  Cash: 'in',
  Discount: 'out',
  Credit: OWED,
  Balance: OWED,
};

/** The sales report by doctor, by client or by test. */
export function PerformanceView({ kind, ...props }: SalesViewProps & { kind: PerformanceKind }) {
  const { api, range, timeZone, shell } = props;
  // The kind chooses the request inside `read`; nothing after this line depends on it.
  const report = useSalesReport(props, days => read(api, kind, days));
  const { data, problem, reload } = report;
  // Without data or a range, only the problem notice is rendered. The check also narrows both
  // types for the code below.
  if (!data || !range) return <ReportProblem problem={problem} onRetry={reload} />;
  return (
    <>
      <ReportPrintAndSaveButtons
        api={api}
        range={range}
        timeZone={timeZone}
        report={report}
        table={({ table }, meta) => table(meta)}
      />
      <Lines api={api} range={range} timeZone={timeZone} shell={shell} performance={data} />
    </>
  );
}

type LinesProps = Pick<ReportProps, 'api' | 'range' | 'timeZone' | 'shell'> & { performance: Performance };

/**
 * `report` collects the remaining props (`api`, `range`, `timeZone` and `shell`), which go
 * unchanged to the table.
 */
function Lines({ performance, ...report }: LinesProps) {
  const { heading, figures, rows, note } = performance;
  // Pairs a heading with its total, to be turned into an object below. The heading is also the
  // column's key, so headings must be unique within a report.
  const totals = figures.map(({ header, isMoney, total }) => [header, isMoney ? totalCell(total) : total]);
  return (
    <SalesTableWithInvoices
      {...report}
      label={heading}
      columns={columnsOf(performance)}
      rows={rows}
      totals={{
        label: 'Total',
        cells: { ...Object.fromEntries(totals), share: rows.length > 0 && <SharePercent share={1} /> },
      }}
      note={note}
      openName={({ name }) => `Open ${name}`}
    />
  );
}

type Row = Performance['rows'][number];

function columnsOf({ heading, figures, shareAt }: Performance): TableColumn<Row>[] {
  // Makes a reader for one position in `values`; a missing value reads as 0.
  const at = (index: number) => (row: Row) => row.values[index] ?? 0;
  // The table by client has so many columns that its names get less width, and its long amounts a smaller font.
  const isTight = figures.length > 6;
  // By client there are 3 counts and 6 amounts, so 9 figures and a tight table. By doctor there
  // are 2 and 4, and 6 isn't above the limit.
  return [
    {
      key: 'name',
      header: heading,
      width: isTight ? 'clamp(10rem, 15cqw, 14rem)' : '22%',
      wrap: true,
      cell: ({ name }) => <strong>{name}</strong>,
      text: ({ name }) => name,
      sortValue: ({ name }) => name,
    },
    ...figures.map(({ header, isMoney, isMinor }, index): TableColumn<Row> => {
      const column = { key: header, header, priority: isMinor ? 2 : 1 } as const;
      // A heading without an entry, such as Gross, gives undefined, and the spread below then adds
      // no `tint` property.
      const tint = PERFORMANCE_TINTS[header];
      if (isMoney) return moneyColumn({ ...column, isTight, ...(tint && { tint }), paise: at(index) });
      return { ...column, align: 'center', width: '4.5rem', cell: at(index), sortValue: at(index) };
    }),
    shareColumn(row => shareOf(at(shareAt)(row), figures[shareAt]?.total ?? 0)),
  ];
}
