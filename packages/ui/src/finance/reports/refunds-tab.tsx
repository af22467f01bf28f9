/*
 * Lists refunds and cancelled invoices together, with tiles above and a filter between them. The
 * report data comes from the parent, and the only state here is which filter is selected. That
 * choice decides the table rows, their total, the message for an empty table and the printed copy.
 * The tiles ignore it and always describe both kinds, so they don't change when the user switches
 * the filter.
 */
import type { UndoneLine } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { paidBackText, percentOf, refundsTable } from '@orvane/templates/table';
import { classes, DataTable, Pill, PillTabs, type TableColumn } from '@orvane/ui-kit';
import { useState } from 'react';
import { InTiles } from '../../look/page-slots.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { Dash, totalCell, toward } from '../money-cells.tsx';
import { moneyColumn } from '../money-column.tsx';
import { FigureTiles, type TileFigure } from '../side-column.tsx';
import { type DiscountsRefundsTabProps, dayColumn, invoiceColumn, patientColumn } from './invoice-line-columns.tsx';
import { ReportPrintAndSaveButtons } from './report-print-and-save-buttons.tsx';

/**
 * The tabs appear in this order, and the type below is derived from them. A new entry therefore
 * doesn't compile until it has a filter too.
 */
const SHOW = ['All', 'Refunds', 'Cancellations'] as const;
type Shown = (typeof SHOW)[number];

type Filter = {
  kinds: readonly UndoneLine['kind'][];
  empty: string;
  /** The title of the printed table, if it doesn't contain all lines. */
  title?: string;
};

/**
 * "All" has no title because its printed table isn't partial. The other two name what was kept, so
 * that the paper doesn't pass for the full list.
 */
const FILTERS: Readonly<Record<Shown, Filter>> = {
  All: { kinds: ['refund', 'cancellation'], empty: 'Nothing was refunded or cancelled in these days.' },
  Refunds: { kinds: ['refund'], empty: 'No refund was given in these days.', title: 'Refunds only' },
  Cancellations: { kinds: ['cancellation'], empty: 'No invoice was cancelled in these days.', title: 'Cancellations only' },
};

const amountOf = ({ amountPaise }: UndoneLine) => amountPaise;

/** Lists the refunds and the cancelled invoices of the selected days. */
export function RefundsTab({ api, range, timeZone, shell, report, loading }: DiscountsRefundsTabProps) {
  const { data } = report;
  const [shown, setShown] = useState<Shown>('All');
  // Both kinds, before filtering. The tiles need this list, while the table and the printing need
  // the filtered one.
  const undone = data?.undone ?? [];
  const { kinds, empty, title } = FILTERS[shown];
  const lines = undone.filter(({ kind }) => kinds.includes(kind));
  // Row keys join the kind and the id, so a refund and a cancellation with the same id remain
  // separate rows. The reset key tells the table when another filter was chosen.
  return (
    <>
      <InTiles>
        <FigureTiles label="Refund and cancellation figures" figures={figuresOf(undone, data?.salesPaise ?? 0)} />
      </InTiles>
      <ReportPrintAndSaveButtons
        api={api}
        range={range}
        timeZone={timeZone}
        report={report}
        table={(data, meta) => refundsTable(data, meta, lines, title)}
      />
      <div>
        <PillTabs size="sm" label="Show" tabs={SHOW} active={shown} onChange={setShown} />
      </div>
      <DataTable
        label="Refunds and cancellations"
        columns={undoneColumns(shell)}
        rows={lines}
        rowKey={({ kind, id }) => `${kind} ${id}`}
        resetKey={shown}
        fill={false}
        initialSort={{ key: 'day', dir: 'desc' }}
        loading={loading}
        empty={data ? empty : ''}
        {...(lines.length > 0 && { totals: { label: 'Total', cells: { amount: minusCell(sum(lines, amountOf)) } } })}
      />
    </>
  );
}

function figuresOf(undone: readonly UndoneLine[], salesPaise: number): TileFigure[] {
  const refunds = undone.filter(({ kind }) => kind === 'refund');
  const cancellations = undone.filter(({ kind }) => kind === 'cancellation');
  // Amounts arrive as positive numbers. They are added here as they are, and the minus sign is put
  // on only for display in the table.
  const [refundedPaise, cancelledPaise] = [sum(refunds, amountOf), sum(cancellations, amountOf)];
  // Looks at cancellations alone, so an amount owed back on a refund line wouldn't be counted
  // here.
  const owedPaise = sum(cancellations, ({ owedBackPaise }) => owedBackPaise);
  return [
    {
      label: 'Refunded',
      value: formatRupees(refundedPaise),
      detail: refunds.length === 0 ? 'no refund given' : `${count(refunds.length, 'refund', 'refunds')}, paid back`,
    },
    {
      label: 'Cancelled',
      value: formatRupees(cancelledPaise),
      detail: `${count(cancellations.length, 'invoice', 'invoices')} undone`,
    },
    { label: 'Of sales', value: percentOf(refundedPaise + cancelledPaise, salesPaise), detail: 'before refunds and cancels' },
    {
      label: 'Waiting to pay back',
      value: formatRupees(owedPaise),
      detail: owedPaise === 0 ? 'none on cancelled invoices' : 'paid on cancelled invoices',
      tone: owedPaise > 0 ? 'warn' : 'neutral',
    },
  ];
}

/** Shows money paid back as a negative amount. */
const minusCell = (paise: number) => (paise === 0 ? <Dash /> : <span className="text-warn">{totalCell(-paise)}</span>);

/**
 * Must have an entry for each kind of line, because the Kind column reads the text and the tone
 * from it without a fallback.
 */
const KINDS = {
  refund: { text: 'Refund', tone: 'late' },
  cancellation: { text: 'Cancelled', tone: 'neutral' },
} as const;

const paidBack = (line: UndoneLine) => paidBackText(line, formatRupees);

/**
 * Money still owed comes first: a line that was partly paid back keeps the warning colour until
 * nothing is owed. Lines with nothing owed are muted if nothing was paid back, and plain
 * otherwise.
 */
function paidBackInk({ owedBackPaise, paidBack }: UndoneLine): string {
  if (owedBackPaise > 0) return 'font-bold text-warn';
  return paidBack.length === 0 ? 'text-muted' : '';
}

/**
 * A function, not a constant like the other column lists, because the invoice column needs the
 * shell.
 */
const undoneColumns = (shell: ShellLink): TableColumn<UndoneLine>[] => [
  dayColumn(({ at }) => at),
  invoiceColumn(shell),
  patientColumn(),
  {
    key: 'kind',
    header: 'Kind',
    width: '5.5rem',
    cell: ({ kind }) => <Pill tone={KINDS[kind].tone}>{KINDS[kind].text}</Pill>,
    text: ({ kind }) => KINDS[kind].text,
    sortValue: ({ kind }) => kind,
  },
  moneyColumn({
    key: 'amount',
    header: toward('Amount', 'out'),
    tint: 'out',
    width: '7rem',
    paise: amountOf,
    // An amount of 45,000 paise is shown as -₹450, and zero as a dash.
    cell: line => minusCell(amountOf(line)),
    // The cell is an element, so the signed amount is repeated here as plain text.
    text: line => formatRupees(-amountOf(line)),
  }),
  {
    key: 'paid-back',
    header: 'Paid back',
    wrap: true,
    // A line without any text about paying back gets a dash, so the cell isn't blank.
    cell: line => <span className={classes(paidBackInk(line))}>{paidBack(line) || '—'}</span>,
    text: paidBack,
    sortValue: paidBack,
  },
  {
    key: 'reason',
    header: 'Reason',
    cell: ({ reason }) => <span className="line-clamp-2 whitespace-normal">{reason}</span>,
    text: ({ reason }) => reason,
    sortValue: ({ reason }) => reason,
  },
  { key: 'by', header: 'By', priority: 2, cell: ({ by }) => by, sortValue: ({ by }) => by },
];
