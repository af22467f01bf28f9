/*
 * Builds a table with one row per day from a sales summary, with a column for each payment mode
 * found in the report's total. The same summary supplies the rows, the columns and the totals row,
 * so they change together when a new report arrives. Column keys link the totals to their columns.
 * How many modes took money also decides which of the other columns a narrow table gives up first.
 */
import type { SalesFigures, SalesSummary } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { collectedPaise, collectionByDayTable, modesOf } from '@orvane/templates/table';
import { Button, DataTable, type TableColumn, type TableTotals } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { dayName } from '../day-name.ts';
import { Dash, moneyCell, OWED, totalCell } from '../money-cells.tsx';
import { moneyColumn } from '../money-column.tsx';
import type { DayRange } from '../report-days.ts';
import { ReportProblem } from '../report-problem.tsx';
import type { CollectionTabProps } from './collection-tab.tsx';
import { findUnusualSalesDirection } from './find-unusual-sales-direction.ts';
import { ReadAtLine } from './read-at-line.tsx';
import { ReportPrintAndSaveButtons } from './report-print-and-save-buttons.tsx';
import { tableLoadingState, useReportForDays } from './use-report-for-days.ts';

type Day = SalesSummary['groups'][number];

/**
 * The keys are lower case because the code is lowercased before the lookup. A code that isn't
 * listed becomes the column's header as it stands.
 */
const MODE_NAMES: Readonly<Record<string, string>> = { cash: 'Cash', upi: 'UPI', card: 'Card', bank: 'Bank' };

/**
 * What was kept after refunds: 50,000 paise collected with 5,000 refunded gives 45,000. The day
 * cells and the totals row both use this, so they follow one definition.
 */
const collectedOf = (figures: SalesFigures) => collectedPaise(figures) - figures.refundedPaise;
/** Shows a deduction, such as a refund, as a negative amount. */
const lessCell = (paise: number) => (paise === 0 ? <Dash /> : <span className="text-warn">{totalCell(-paise)}</span>);

type CollectionByDayProps = CollectionTabProps & {
  range: DayRange;
  /** The label of the totals row. */
  label: string;
  /** The error message that the page already shows above this table. The table doesn't show the same message again. */
  said: string | null;
};

/** A table with the sales and collected money of each day, and their totals. */
export function CollectionByDay({ label, said, onOpenDay, ...props }: CollectionByDayProps) {
  const { api, range, timeZone } = props;
  const report = useReportForDays(props, days => api.salesSummary({ ...days, groupBy: 'day' }), 'day');
  // Until there is data, the table has no rows, no totals and no payment mode columns, and its
  // text for an empty table is blank, so it doesn't claim that nothing happened in these days.
  const { data, readAt, problem, reload } = report;
  return (
    <>
      <ReportProblem problem={problem === said ? null : problem} onRetry={reload} />
      <ReportPrintAndSaveButtons api={api} range={range} timeZone={timeZone} report={report} table={collectionByDayTable} />
      <ReadAtLine range={range} timeZone={timeZone} readAt={readAt} />
      <DataTable
        label="Collection by day"
        columns={columnsOf(data, onOpenDay)}
        rows={data?.groups ?? []}
        rowKey={({ key }) => key}
        pageSize={0}
        fill={false}
        initialSort={{ key: 'day', dir: 'desc' }}
        loading={tableLoadingState(range, report)}
        empty={data ? 'Nothing in these days.' : ''}
        {...(data && { totals: totalsOf(data, label) })}
      />
      <p className="text-small text-muted">
        Green columns are money in, red money given back, amber what is still owed. ▲ / ▼ beside sales: more or less than 15% off
        the days’ average. Sales are less what was cancelled that day, whenever it was billed; Net billed above takes off only
        invoices of these days, so the two can differ. Money taken later on an invoice counts on the day it came in. Pending is
        what that day’s invoices still owed when it closed.
      </p>
    </>
  );
}

/**
 * The given properties come last, so a column can still turn `isTight` off. A column with its own
 * `cell` changes only what is drawn; its text and sort value still come from `paise`.
 */
const amountColumn = (column: Parameters<typeof moneyColumn<Day>>[0]) => moneyColumn({ isTight: true, ...column });

function columnsOf(report: SalesSummary | null, onOpenDay: (day: string) => void): TableColumn<Day>[] {
  const invoicesOf = ({ patientInvoiceIds }: Day) => patientInvoiceIds.length;
  const modes = report ? modesOf(report.total) : [];
  // A mode counts as used unless its total is exactly zero, so a negative total counts too.
  const hasMoney = (code: string) => report?.total.collectedByMode[code] !== 0;
  const modesWithMoney = modes.filter(hasMoney);
  /**
   * The priority of a column that isn't part of the sum "Collected". Beside up to `mostModes` payment modes, the column is always
   * shown. With more modes, narrow tables hide the column.
   */
  function priorityBesideModes(mostModes: number) {
    // With four modes in use, "Cancelled" (limit 2) gets priority 2, "Pending" (limit 3) gets 1.5
    // and "Sales" (limit 4) stays at 1. A fifth mode moves them to 3, 2 and 1.5, so their order of
    // importance is kept.
    const extraModes = modesWithMoney.length - mostModes;
    if (extraModes <= 0) return 1;
    return extraModes === 1 ? 1.5 : extraModes === 2 ? 2 : 3;
  }
  return [
    {
      key: 'day',
      header: 'Day',
      width: '8rem',
      cell: ({ key }) => (
        <Button
          variant="text"
          size="xs"
          className="-my-1 -ml-1"
          aria-label={`Open the statement of ${dayName(key)}`}
          onClick={() => onOpenDay(key)}
        >
          {dayName(key)}
        </Button>
      ),
      // Sorts by the day's key, not by the name on the button.
      sortValue: ({ key }) => key,
    },
    {
      key: 'invoices',
      header: 'Invoices',
      align: 'end',
      priority: modesWithMoney.length < 4 ? 2 : 3,
      cell: invoicesOf,
      sortValue: invoicesOf,
    },
    amountColumn({
      key: 'sales',
      priority: priorityBesideModes(4),
      header: 'Sales',
      width: '8.5rem',
      paise: ({ figures }) => figures.netPaise,
      // The day's sales are judged against the total and the number of days in the same report, so
      // the same day can have an arrow in one range and none in another.
      cell: ({ figures: { netPaise } }) => (
        <>
          <strong>{moneyCell(netPaise)}</strong>
          <Trend trend={report && findUnusualSalesDirection(netPaise, report.total.netPaise, report.groups.length)} />
        </>
      ),
    }),
    ...modes.map(code =>
      amountColumn({
        key: `mode ${code}`,
        header: MODE_NAMES[code.toLowerCase()] ?? code,
        tint: 'in',
        priority: hasMoney(code) ? 1 : 2,
        // A day on which nobody paid this way may lack the code. It counts as zero, which the cell
        // shows as a dash.
        paise: ({ figures }) => figures.collectedByMode[code] ?? 0,
      }),
    ),
    amountColumn({
      key: 'refunded',
      header: 'Refunded',
      shortHeader: 'Refund',
      tint: 'out',
      paise: ({ figures }) => figures.refundedPaise,
      // Only the display is negated. The value for sorting stays positive, so sorting in
      // descending order puts the largest refund first.
      cell: ({ figures }) => lessCell(figures.refundedPaise),
    }),
    amountColumn({
      key: 'cancelled',
      priority: priorityBesideModes(2),
      header: 'Cancelled',
      shortHeader: 'Canc.',
      paise: ({ figures }) => figures.cancellationsPaise,
      cell: ({ figures }) => lessCell(figures.cancellationsPaise),
    }),
    amountColumn({
      key: 'collected',
      header: 'Collected',
      shortHeader: 'Coll.',
      tint: 'in',
      paise: ({ figures }) => collectedOf(figures),
    }),
    amountColumn({
      key: 'pending',
      priority: priorityBesideModes(3),
      header: 'Pending',
      tint: OWED,
      paise: ({ figures }) => figures.outstandingPaise,
      cell: ({ figures }) => <span className="text-muted">{moneyCell(figures.outstandingPaise)}</span>,
    }),
  ];
}

/**
 * The names are used as label and tooltip, because the arrow alone says nothing to a screen
 * reader.
 */
const TRENDS = {
  up: { sign: '▲', name: 'well above the average day', ink: 'text-ok' },
  down: { sign: '▼', name: 'well below the average day', ink: 'text-warn' },
};

/** The trend arrow of a day. Without a trend it is an empty space of the same width, so that the amounts stay aligned. */
function Trend({ trend }: { trend: keyof typeof TRENDS | null }) {
  if (trend === null) return <span className="ml-1 inline-block w-3" />;
  const { sign, name, ink } = TRENDS[trend];
  return (
    <span role="img" aria-label={name} title={name} className={`ml-1 inline-block w-3 text-tiny ${ink}`}>
      {sign}
    </span>
  );
}

/**
 * The amounts come from the report's own total; only the invoices are counted by adding up the
 * days. Each key in `cells` must match a column key from `columnsOf`. Zero shows as "₹0", except
 * for refunds and cancellations, where `lessCell` draws a dash.
 */
function totalsOf({ groups, total }: SalesSummary, label: string): TableTotals {
  // Builds the keys exactly as the mode columns do, such as "mode cash" for the code "cash", and
  // keeps the code's own letter case.
  const modes = modesOf(total).map((code): [string, ReactNode] => [`mode ${code}`, totalCell(total.collectedByMode[code] ?? 0)]);
  return {
    label,
    cells: {
      ...Object.fromEntries(modes),
      invoices: sum(groups, ({ patientInvoiceIds }) => patientInvoiceIds.length),
      sales: (
        <>
          {totalCell(total.netPaise)}
          <Trend trend={null} />
        </>
      ),
      refunded: lessCell(total.refundedPaise),
      cancelled: lessCell(total.cancellationsPaise),
      collected: totalCell(collectedOf(total)),
      pending: totalCell(total.outstandingPaise),
    },
  };
}
