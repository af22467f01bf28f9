/*
 * Sets what the sold tests and packages brought in against what they cost, for the selected days.
 * One answer holds both lists: the tiles count them together, and each list then gets its own
 * table with its own totals. The tables share one set of columns. The margin of a row is worked
 * out in one place, and the totals, the loss marks and the colours all derive from it, so they
 * can't disagree about what a loss is.
 */
import type { PriceAndCostRow } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { DataTable, Pill, Section, type TableColumn } from '@orvane/ui-kit';
import { InSide, InTiles } from '../../look/page-slots.tsx';
import { formatRupees } from '../../words/money-text.ts';
import { Dash, MarginColours, marginInk, marginTint, totalCell, toward } from '../money-cells.tsx';
import { moneyColumn } from '../money-column.tsx';
import { ReportProblem } from '../report-problem.tsx';
import { FigureTiles, type TileFigure } from '../side-column.tsx';
import { ReportNote } from './report-note.tsx';
import type { ReportProps } from './report-props.ts';
import { useReportForDays } from './use-report-for-days.ts';

/** Compares the price of the sold tests and packages with their cost. */
export function PriceAndCostView(props: Omit<ReportProps, 'timeZone'>) {
  // Until an answer has arrived, the tiles are worked out from an empty list and show zeros, and
  // the tables are left out.
  const { data, problem, reload } = useReportForDays(props, days => props.api.priceAndCost(days));
  return (
    <div className="grid gap-4">
      <InTiles>
        <FigureTiles label="Price and cost figures" figures={figuresOf(data ? [...data.tests, ...data.packages] : [])} />
      </InTiles>
      <ReportProblem problem={problem} onRetry={reload} />
      {data && (
        <>
          <Part label="Tests sold alone" rows={data.tests} none="No test was invoiced on its own in these days." />
          <Part label="Packages" rows={data.packages} none="No package was invoiced in these days." />
          <MarginColours />
          <InSide part="figures">
            <ReportNote title="Invoice discounts">
              <p className="text-small text-muted">
                Given on invoices in these days:{' '}
                <span className="font-mono tabular-nums">{formatRupees(data.discountPaise)}</span>. A package’s price is its own,
                not shared over its tests.
              </p>
            </ReportNote>
          </InSide>
        </>
      )}
    </div>
  );
}

/**
 * Negative if the row cost more than it brought in, which is what marks it as a loss.
 */
const margin = ({ pricePaise, costPaise }: PriceAndCostRow) => pricePaise - costPaise;
/**
 * The margin as a share of the price, for choosing colours. A price of ₹500 and a cost of ₹400
 * give 0.2. Without a positive price there is no meaningful share, so the result is null and
 * nothing is divided by zero.
 */
const band = (row: PriceAndCostRow) => (row.pricePaise <= 0 ? null : margin(row) / row.pricePaise);

function figuresOf(rows: readonly PriceAndCostRow[]): TileFigure[] {
  const pricePaise = sum(rows, row => row.pricePaise);
  // The cost tile is the price minus this sum, so the three amounts agree with each other by
  // construction.
  const marginPaise = sum(rows, margin);
  // Counts rows, not units sold: a test sold ten times at a loss adds 1.
  const losses = rows.filter(row => margin(row) < 0).length;
  return [
    { label: 'Price', value: formatRupees(pricePaise) },
    { label: 'Cost', value: formatRupees(pricePaise - marginPaise) },
    {
      label: 'Price minus cost',
      value: formatRupees(marginPaise),
      detail: pricePaise <= 0 ? 'nothing sold' : `${Math.round((marginPaise / pricePaise) * 100)}% of price`,
    },
    { label: 'Sold at a loss', value: losses, tone: losses > 0 ? 'late' : 'neutral' },
  ];
}

type PartProps = { label: string; rows: readonly PriceAndCostRow[]; none: string };

function Part({ label, rows, none }: PartProps) {
  const all = `All ${label.toLowerCase()}`;
  // The keys must match the column keys below, because each total is shown under the column with
  // its key.
  const totals = {
    label: all,
    cells: {
      // By default, the table shows the label of the totals row in the first column. This empty text prevents that, because the
      // label is in the name column.
      code: '',
      name: all,
      count: sum(rows, row => row.count),
      price: totalCell(sum(rows, row => row.pricePaise)),
      cost: totalCell(sum(rows, row => row.costPaise)),
      margin: totalCell(sum(rows, margin)),
      'no-cost': sum(rows, row => row.noCostCount),
    },
  };
  // The totals row is passed only if there are rows, so an empty table shows just its message.
  return (
    <Section title={label}>
      <DataTable
        label={label}
        columns={COLUMNS}
        rows={rows}
        rowKey={({ itemId }) => itemId}
        fill={false}
        initialSort={{ key: 'price', dir: 'desc' }}
        empty={none}
        {...(rows.length > 0 && { totals })}
      />
    </Section>
  );
}

const COLUMNS: readonly TableColumn<PriceAndCostRow>[] = [
  {
    key: 'code',
    header: 'Short code',
    shortHeader: 'Code',
    width: '5.5rem',
    cell: ({ shortCode }) => shortCode,
    sortValue: ({ shortCode }) => shortCode,
  },
  {
    key: 'name',
    header: 'Name',
    width: '30%',
    wrap: true,
    // The loss mark is part of the cell but not of the text or the sort value, so names sort the
    // same with or without it.
    cell: row => (
      <span className="flex items-start gap-1.5">
        <strong className="wrap-anywhere">{row.name}</strong>
        {margin(row) < 0 && <Pill tone="late">Loss</Pill>}
      </span>
    ),
    text: ({ name }) => name,
    sortValue: ({ name }) => name,
  },
  { key: 'count', header: 'Count', align: 'end', width: '4rem', cell: row => row.count, sortValue: row => row.count },
  moneyColumn({ key: 'price', header: toward('Price', 'in'), tint: 'in', paise: row => row.pricePaise }),
  moneyColumn({ key: 'cost', header: toward('Cost', 'out'), tint: 'out', paise: row => row.costPaise }),
  moneyColumn({
    key: 'margin',
    header: 'Price minus cost',
    shortHeader: 'Less cost',
    // The colour follows the share of the price, not the amount, so a small test and a large
    // package are judged alike.
    tint: row => marginTint(band(row)),
    paise: margin,
    // A margin of exactly zero is shown as a dash. An item given away at a cost has no share, but
    // its negative amount still appears.
    cell: row => (margin(row) === 0 ? <Dash /> : <span className={marginInk(band(row))}>{totalCell(margin(row))}</span>),
  }),
  {
    key: 'no-cost',
    header: 'No cost',
    align: 'end',
    priority: 2,
    width: '5rem',
    // Any units without a known cost are highlighted, while a zero stays plain.
    cell: ({ noCostCount }) => (noCostCount > 0 ? <strong className="text-warn">{noCostCount}</strong> : noCostCount),
    sortValue: ({ noCostCount }) => noCostCount,
  },
];
