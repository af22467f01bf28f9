/*
 * Draws the table of sales by department, with a totals row, print and save buttons and a note on
 * how the figures are counted. The loaded report feeds the buttons and the table, and its rows
 * also decide whether costs are shown. When no row carries a cost, the cost and margin columns,
 * the sentence about costs and the colour legend are left out together. Amounts stay whole numbers
 * of paise until a cell formats them.
 */
import type { DepartmentSales } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { departmentSalesTable, percentOf } from '@orvane/templates/table';
import { DataTable, type TableColumn, type TableTotals } from '@orvane/ui-kit';
import { joinWithDots } from '../../../words/join-with-dots.ts';
import { formatRupees } from '../../../words/money-text.ts';
import { MarginColours, marginInk, marginTint, totalCell, toward } from '../../money-cells.tsx';
import { moneyColumn } from '../../money-column.tsx';
import { ReportProblem } from '../../report-problem.tsx';
import { ReportPrintAndSaveButtons } from '../report-print-and-save-buttons.tsx';
import { TwoLines } from '../two-lines.tsx';
import { tableLoadingState } from '../use-report-for-days.ts';
import { shareColumn, shareOf } from './share-bar.tsx';
import { type SalesViewProps, useSalesReport } from './use-sales-report.ts';

type Row = DepartmentSales['rows'][number];

/**
 * Groups digits the Indian way: 1234567 becomes 12,34,567.
 */
const inIndia = new Intl.NumberFormat('en-IN');
/**
 * A null cost counts as 0, so sums and margins can be calculated for such a row too.
 */
const costOf = ({ costPaise }: Row) => costPaise ?? 0;
const marginOf = (row: Row) => row.salesPaise - costOf(row);
/**
 * Null when there are no sales or they are negative, because a ratio would then be a division by
 * zero or misleading. With sales of 50000 paise and a cost of 20000, the margin is 30000 and the
 * ratio 0.6.
 */
const marginRatio = (row: Row) => (row.salesPaise <= 0 ? null : marginOf(row) / row.salesPaise);

/** Sales by department. Packages are in a row of their own, because their tests can belong to several departments. */
export function DepartmentSalesView(props: SalesViewProps) {
  const { api, range, timeZone } = props;
  const report = useSalesReport(props, days => api.departmentSales(days));
  const { data, problem, reload } = report;
  // Until data arrives the list is empty, so the sums below work and the totals row is left out.
  const rows = data?.rows ?? [];
  // One row with a cost is enough to show the cost columns for the whole table. A cost of 0 counts
  // as a cost here; null doesn't.
  const seesCosts = rows.some(({ costPaise }) => costPaise !== null);
  return (
    <>
      <ReportProblem problem={problem} onRetry={reload} />
      <ReportPrintAndSaveButtons api={api} range={range} timeZone={timeZone} report={report} table={departmentSalesTable} />
      <DataTable
        label="Sales by department"
        columns={columnsOf(
          sum(rows, row => row.salesPaise),
          seesCosts,
        )}
        rows={rows}
        rowKey={({ code }) => code}
        pageSize={0}
        fill={false}
        initialSort={{ key: 'share', dir: 'desc' }}
        loading={tableLoadingState(range, report)}
        empty={data ? 'No invoices in these days.' : ''}
        {...(rows.length > 0 && { totals: totalsOf(rows) })}
      />
      {data && (
        <p className="text-small text-muted">
          Prices as billed; invoice discounts ({formatRupees(data.discountPaise)} in these days) are on no line. A package counts
          whole under Packages, never shared over its tests.
          {seesCosts && ' Cost is the rate of the source each test ran on, on its invoice’s day.'}
        </p>
      )}
      {data && seesCosts && <MarginColours />}
    </>
  );
}

/**
 * `wholePaise` is the sales of the rows added together, against which a row's share is measured.
 */
function columnsOf(wholePaise: number, seesCosts: boolean): TableColumn<Row>[] {
  const costs: TableColumn<Row>[] = [
    moneyColumn({ key: 'cost', header: toward('Cost', 'out'), tint: 'out', paise: costOf }),
    {
      key: 'margin',
      header: 'Margin',
      align: 'end',
      tint: row => marginTint(marginRatio(row)),
      cell: row => <span className={marginInk(marginRatio(row))}>{percentOf(marginOf(row), row.salesPaise)}</span>,
      text: row => percentOf(marginOf(row), row.salesPaise),
      // A row without a ratio sorts as 0, which puts it between departments with a loss and those
      // with a profit.
      sortValue: row => marginRatio(row) ?? 0,
    },
  ];
  // The keys `tests`, `sales`, `cost` and `margin` are also used in `totalsOf`. Rename them in
  // both places, or a total loses its column.
  return [
    {
      key: 'name',
      header: 'Department',
      width: '26%',
      cell: row => (
        <TwoLines under={countsUnder(row)}>
          <strong>{row.name}</strong>
        </TwoLines>
      ),
      // `cell` returns elements, so the plain name is given separately as text.
      text: row => row.name,
      sortValue: row => row.name,
    },
    {
      key: 'tests',
      header: 'Tests',
      align: 'end',
      cell: row => inIndia.format(row.testCount),
      // Sorting uses the raw number, because as formatted text "10" would come before "9".
      sortValue: row => row.testCount,
    },
    moneyColumn({ key: 'sales', header: toward('Sales', 'in'), tint: 'in', paise: row => row.salesPaise }),
    ...(seesCosts ? costs : []),
    shareColumn(row => shareOf(row.salesPaise, wholePaise), { header: 'Share of sales', shortHeader: 'Share' }),
  ];
}

/**
 * Builds the small line under the department's name. With 1200 package tests and 3 tests without a
 * cost, the parts are "+1,200 in packages" and "3 with no cost"; a count of 0 gives `false`
 * instead of a text.
 */
function countsUnder({ packageTestCount, noCostCount }: Row): string {
  const parts = [
    packageTestCount > 0 && `+${inIndia.format(packageTestCount)} in packages`,
    noCostCount > 0 && `${noCostCount} with no cost`,
  ];
  return joinWithDots(...parts);
}

/**
 * The total margin comes from the summed amounts, not from an average of the rows' percentages.
 * Sales of 100 and 300 with costs of 50 and 270 give 80 of 400, which is 20%, although the rows'
 * own margins are 50% and 10%.
 */
function totalsOf(rows: readonly Row[]): TableTotals {
  const salesPaise = sum(rows, row => row.salesPaise);
  const costPaise = sum(rows, costOf);
  return {
    label: 'All departments',
    cells: {
      tests: inIndia.format(sum(rows, row => row.testCount)),
      sales: totalCell(salesPaise),
      cost: totalCell(costPaise),
      margin: percentOf(salesPaise - costPaise, salesPaise),
    },
  };
}
