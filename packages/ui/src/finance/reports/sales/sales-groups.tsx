/*
 * Shows the sales report grouped by channel or by tag. The report loads through `useSalesReport`,
 * and its total shapes the table: `columnsOf` needs it for the shares and the column priorities,
 * and the totals row shows it. Both the money columns and the totals row are built from `FIGURES`,
 * so they stay in step. The print and save buttons build their own table with `salesTable`, which
 * gets the same note as the table on screen.
 */
import type { SalesFigures, SalesQuery } from '@orvane/contracts';
import { collectedPaise, SALES_BY_TAG_NOTE, salesTable } from '@orvane/templates/table';
import type { TableColumn } from '@orvane/ui-kit';
import { count } from '../../../words/count.ts';
import { OWED, totalCell } from '../../money-cells.tsx';
import { moneyColumn } from '../../money-column.tsx';
import { ReportProblem } from '../../report-problem.tsx';
import { ReportPrintAndSaveButtons } from '../report-print-and-save-buttons.tsx';
import { type SalesLine, SalesTableWithInvoices } from './sales-table-with-invoices.tsx';
import { shareColumn, shareOf } from './share-bar.tsx';
import { type SalesViewProps, useSalesReport } from './use-sales-report.ts';

/**
 * A table row: the key, name and invoice ids that the shared table needs, plus the figures that
 * the money columns read.
 */
type Group = SalesLine & { figures: SalesFigures };

type Figure = Pick<TableColumn<Group>, 'header' | 'tint' | 'priority'> & {
  /**
   * Returns an amount in paise. It is called with one row's figures for a cell, and with the
   * total's figures for the totals row and the priority.
   */
  of: (figures: SalesFigures) => number;
  /**
   * Whether "Net" is calculated from this figure. All such figures that aren't zero are shown or hidden together, so that the
   * visible ones add up.
   */
  isPartOfNet?: boolean;
};

/**
 * The order here is the order of the columns. Each header is also the column's key and the key of
 * its total, so the headers must be unique.
 */
const FIGURES: readonly Figure[] = [
  { header: 'Gross', of: ({ grossPaise }) => grossPaise, isPartOfNet: true },
  { header: 'Discount', of: ({ discountPaise }) => discountPaise, tint: 'out', isPartOfNet: true },
  { header: 'Cancelled', of: ({ cancellationsPaise }) => cancellationsPaise, tint: 'out', isPartOfNet: true },
  { header: 'Net', of: ({ netPaise }) => netPaise, tint: 'in' },
  { header: 'Service', of: ({ serviceChargePaise }) => serviceChargePaise, isPartOfNet: true },
  { header: 'Tax', of: ({ taxPaise }) => taxPaise, isPartOfNet: true },
  { header: 'Collected', of: collectedPaise, tint: 'in' },
  { header: 'Refunded', of: ({ refundedPaise }) => refundedPaise, tint: 'out', priority: 3 },
  { header: 'Unpaid', of: ({ outstandingPaise }) => outstandingPaise, tint: OWED },
];

/**
 * The columns depend on the total. If the whole report has no discount, "Discount" gets priority
 * 3, the same as "Refunded"; with any discount it gets 2. A group with a net of 25,000 paise out
 * of 100,000 has a share of 25%.
 */
const columnsOf = (total: SalesFigures): TableColumn<Group>[] => [
  {
    key: 'group',
    header: 'Group',
    width: '24%',
    cell: ({ name }) => <strong>{name}</strong>,
    // The cell is an element, so the plain name is given separately as the text and for sorting.
    text: ({ name }) => name,
    sortValue: ({ name }) => name,
  },
  ...FIGURES.map(({ of, isPartOfNet, ...column }) =>
    moneyColumn<Group>({
      key: column.header,
      isTight: true,
      ...(isPartOfNet && { priority: of(total) === 0 ? 3 : 2 }),
      ...column,
      paise: ({ figures }) => of(figures),
    }),
  ),
  shareColumn(({ figures }) => shareOf(figures.netPaise, total.netPaise)),
];

/** The sales report by channel (how the patients came to the lab) or by tag. */
export function SalesGroups({ groupBy, ...props }: SalesViewProps & Pick<SalesQuery, 'groupBy'>) {
  const { api, range, timeZone, shell } = props;
  // `groupBy` isn't part of the key that decides when to reload, so changing it on a mounted
  // component wouldn't load the other grouping by itself. `SalesReport` avoids this by mounting a
  // separate component for each view.
  const report = useSalesReport(props, days => api.salesSummary({ ...days, groupBy }));
  const { data, problem, reload } = report;
  if (!data || !range) return <ReportProblem problem={problem} onRetry={reload} />;
  const { groups, total } = data;
  const note = groupBy === 'tag' ? SALES_BY_TAG_NOTE : undefined;
  // Pairs each total with its column's key, for example "Net" with the total net amount.
  // `Object.fromEntries` below turns the pairs into the cells of the totals row.
  const totals = FIGURES.map(({ header, of }) => [header, totalCell(of(total))]);
  return (
    <>
      <ReportPrintAndSaveButtons
        api={api}
        range={range}
        timeZone={timeZone}
        report={report}
        table={(data, meta) => salesTable(data, meta, note)}
      />
      <SalesTableWithInvoices
        api={api}
        range={range}
        timeZone={timeZone}
        shell={shell}
        label="Sales"
        columns={columnsOf(total)}
        rows={groups.map(({ label, ...group }) => ({ ...group, name: label }))}
        totals={{ label: 'Sales total', cells: { group: 'Total', ...Object.fromEntries(totals) } }}
        note={note}
        openName={({ name, patientInvoiceIds }) => `Open ${count(patientInvoiceIds.length, 'invoice', 'invoices')} of ${name}`}
      />
    </>
  );
}
