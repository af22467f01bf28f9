/*
 * Defines the columns and totals of two tables: what each outside lab cost and charged, and which
 * tests cost more than their price. Amounts stay in paise until a cell formats them. Differences,
 * margins and statuses come from the shared template functions, and the helpers here add only
 * colour, dashes and sort values. A missing difference or margin is null up to the point where a
 * column needs a number, and becomes 0 there.
 */
import type { OutlabCostRow, OutlabLoss } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { outlabDifference, outlabMargin, outlabStatus } from '@orvane/templates/table';
import { Pill, type PillTone, type TableColumn, type TableTotals } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { Dash, marginInk, marginTint, totalCell, toward } from '../money-cells.tsx';
import { moneyColumn } from '../money-column.tsx';
import { TwoLines } from './two-lines.tsx';

/**
 * The keys must match the words that outlabStatus returns. A word without an entry gets the
 * neutral tone in the Statement column.
 */
const STATUS_TONE: Readonly<Record<string, PillTone>> = { Matched: 'ok', Differs: 'late', 'Not invoiced yet': 'neutral' };

/**
 * An outlab can have several invoices for the selected days. Without one the sum is 0, so the cell
 * checks the list itself to tell "no invoice" from an invoice of ₹0.
 */
const theirs = ({ invoices }: OutlabCostRow) => sum(invoices, ({ amountPaise }) => amountPaise);

/** The margin as a fraction of the billed amount, or null if nothing was billed. */
const bandOf = ({ billedPaise, aloneCostPaise }: OutlabCostRow) =>
  billedPaise <= 0 ? null : (billedPaise - aloneCostPaise) / billedPaise;

/** Highlights the difference if the outside lab charged more than expected. */
function differenceCell(paise: number): ReactNode {
  // Zero and negative amounts go through the plain money cell; only a higher charge gets the plus
  // sign and the warning colour.
  if (paise <= 0) return totalCell(paise);
  return <strong className="font-mono text-warn tabular-nums">+{formatRupees(paise)}</strong>;
}

function rowDifference(row: OutlabCostRow): ReactNode {
  const paise = outlabDifference(row);
  // Null must be handled before 0: it shows a dash, while 0 shows a tick because the amounts
  // agree.
  if (paise === null) return <Dash />;
  return paise === 0 ? <strong className="text-ok">✓ ₹0</strong> : differenceCell(paise);
}

function differenceTint(row: OutlabCostRow) {
  const paise = outlabDifference(row);
  // A lower charge gets no tint, although it still counts as a difference elsewhere.
  if (paise === null || paise < 0) return undefined;
  return paise > 0 ? 'out' : 'in';
}

/**
 * A count of 0 passes false instead of text, so no "0 in packages" is written.
 */
const countsUnder = ({ packageTestCount, unpricedCount }: OutlabCostRow) =>
  joinWithDots(packageTestCount > 0 && `${packageTestCount} in packages`, unpricedCount > 0 && `${unpricedCount} with no rate`);

export const OUTLAB_COLUMNS: readonly TableColumn<OutlabCostRow>[] = [
  {
    key: 'name',
    header: 'Outlab',
    width: '22%',
    cell: row => (
      <TwoLines under={countsUnder(row)}>
        <strong>{row.name}</strong>
      </TwoLines>
    ),
    text: ({ name }) => name,
    sortValue: ({ name }) => name,
  },
  {
    key: 'tests',
    header: 'Tests sent',
    shortHeader: 'Tests',
    align: 'end',
    width: '4rem',
    noTitle: true,
    cell: ({ testCount }) => testCount,
    sortValue: ({ testCount }) => testCount,
  },
  moneyColumn({
    key: 'billed',
    header: toward('Billed to patients', 'in'),
    shortHeader: toward('Billed', 'in'),
    tint: 'in',
    paise: ({ billedPaise }) => billedPaise,
  }),
  moneyColumn({
    key: 'cost',
    header: toward('Our cost', 'out'),
    shortHeader: toward('Cost', 'out'),
    tint: 'out',
    paise: ({ costPaise }) => costPaise,
  }),
  moneyColumn({
    key: 'theirs',
    header: 'Their invoice',
    shortHeader: 'Theirs',
    priority: 1.5,
    noTitle: true,
    paise: theirs,
    cell: row => (row.invoices.length === 0 ? <Dash /> : totalCell(theirs(row))),
  }),
  moneyColumn({
    key: 'difference',
    header: 'Difference',
    shortHeader: 'Diff.',
    noTitle: true,
    tint: differenceTint,
    // Takes a missing difference as 0, the same value as an exact match. Only the cell and the
    // tint tell the two apart.
    paise: row => outlabDifference(row) ?? 0,
    cell: rowDifference,
  }),
  {
    key: 'margin',
    header: 'Margin',
    align: 'end',
    width: '4.5rem',
    // Tint and text colour follow the fraction from bandOf, which uses aloneCostPaise. The Cost
    // column shows costPaise, so the margin can't always be worked out from the two visible
    // amounts. With ₹1,000 billed and an alone cost of ₹600 the fraction is 0.4.
    tint: row => marginTint(bandOf(row)),
    noTitle: true,
    cell: row => <span className={marginInk(bandOf(row))}>{outlabMargin(row)}</span>,
    // An outlab with nothing billed sorts as if its margin were 0.
    sortValue: row => bandOf(row) ?? 0,
  },
  {
    key: 'statement',
    header: 'Statement',
    width: '7.5rem',
    cell: row => <Pill tone={STATUS_TONE[outlabStatus(row)] ?? 'neutral'}>{outlabStatus(row)}</Pill>,
    text: outlabStatus,
    sortValue: outlabStatus,
  },
];

/**
 * Adds up the rows for the totals line. The margin is worked out again from the summed amounts,
 * because adding or averaging the rows' margins would ignore how much each outlab billed.
 */
export function outlabTotals(outlabs: readonly OutlabCostRow[]): TableTotals {
  const billedPaise = sum(outlabs, row => row.billedPaise);
  // Higher and lower charges cancel out: +₹500 and −₹500 give 0 and a dash. A dash in this row
  // therefore doesn't mean that each invoice agrees.
  const differencePaise = sum(outlabs, row => outlabDifference(row) ?? 0);
  return {
    label: 'All outlabs',
    cells: {
      tests: sum(outlabs, row => row.testCount),
      billed: totalCell(billedPaise),
      cost: totalCell(sum(outlabs, row => row.costPaise)),
      theirs: outlabs.some(({ invoices }) => invoices.length > 0) ? totalCell(sum(outlabs, theirs)) : '—',
      difference: differencePaise === 0 ? <Dash /> : differenceCell(differencePaise),
      margin: outlabMargin({ billedPaise, aloneCostPaise: sum(outlabs, row => row.aloneCostPaise) }),
    },
  };
}

/**
 * A test priced at ₹400 that costs ₹500 and was sent 3 times lost (500 − 400) × 3 = ₹300.
 */
const lost = ({ costPaise, pricePaise, count }: OutlabLoss) => (costPaise - pricePaise) * count;

export const LOSS_COLUMNS: readonly TableColumn<OutlabLoss>[] = [
  {
    key: 'test',
    header: 'Test',
    width: '30%',
    cell: ({ testName }) => <strong>{testName}</strong>,
    text: ({ testName }) => testName,
    sortValue: ({ testName }) => testName,
  },
  {
    key: 'outlab',
    header: 'Outlab',
    priority: 2,
    cell: ({ vendorName }) => vendorName,
    sortValue: ({ vendorName }) => vendorName,
  },
  moneyColumn({ key: 'price', header: 'Our price', noTitle: true, paise: ({ pricePaise }) => pricePaise }),
  moneyColumn({ key: 'rate', header: 'Their rate', noTitle: true, paise: ({ costPaise }) => costPaise }),
  { key: 'count', header: 'Tests', align: 'end', noTitle: true, cell: row => row.count, sortValue: row => row.count },
  moneyColumn({
    key: 'lost',
    header: toward('Lost', 'out'),
    tint: 'out',
    noTitle: true,
    paise: lost,
    // Only the cell turns the loss negative; the column's amount stays positive.
    cell: row => <strong className="text-warn">{totalCell(-lost(row))}</strong>,
  }),
];
