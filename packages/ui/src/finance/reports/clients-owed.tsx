/*
 * Shows the unpaid amounts of all clients, split by age, as tiles, a sortable table and a totals
 * row. One read supplies all of them. The tiles add up the age buckets directly, while the table
 * columns and the totals row are both built from `MONEY`, so a column and its total use the same
 * calculation.
 */
import type { OutstandingReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { outstandingTable } from '@orvane/templates/table';
import { DataTable, type TableColumn } from '@orvane/ui-kit';
import { InTiles } from '../../look/page-slots.tsx';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatDay, monthText } from '../../words/time-text.ts';
import { OWED, totalCell } from '../money-cells.tsx';
import { moneyColumn } from '../money-column.tsx';
import { ReportProblem } from '../report-problem.tsx';
import { FigureTiles, type TileFigure } from '../side-column.tsx';
import { useReport } from '../use-report.ts';
import { ReadAtLine } from './read-at-line.tsx';
import { ReportPrintAndSaveButtons } from './report-print-and-save-buttons.tsx';
import type { ReportProps } from './report-props.ts';

type Client = OutstandingReport[number];

/** Lists how much every client owes today, and for how long. Reloads after each sync, because clients pay while it is open. */
export function ClientsOwed({ api, timeZone, shell, loggedInOffline }: Omit<ReportProps, 'range'>) {
  // The counter's `round` goes into the read as its `softKey`, which ties the reloads to the
  // shell's counter.
  const { round } = useReloadCounter(shell);
  const report = useReport(shell, 'clients owed', () => api.clientsOutstanding(), {
    online: true,
    loggedInOffline,
    softKey: round,
    keepsOld: true,
  });
  const { data, readAt, problem, reload } = report;
  return (
    <div className="grid gap-3">
      <InTiles>
        <FigureTiles label="Owed by age" figures={figuresOf(data ?? [])} />
      </InTiles>
      <ReportProblem problem={problem} onRetry={reload} />
      {data && data.length > 0 && (
        <ReportPrintAndSaveButtons api={api} range={null} timeZone={timeZone} report={report} table={outstandingTable} />
      )}
      <ReadAtLine range={null} timeZone={timeZone} readAt={readAt} />
      {data && (
        <DataTable
          label="Clients owed by age"
          columns={OUTSTANDING_COLUMNS}
          rows={data}
          rowKey={({ clientId }) => clientId}
          fill={false}
          initialSort={{ key: 'Owed', dir: 'desc' }}
          empty="No client owes anything."
          {...(data.length > 0 && { totals: { label: 'All clients', cells: totalsOf(data) } })}
        />
      )}
    </div>
  );
}

/**
 * Adds up each age over all clients. If two clients owe 30,000 and 20,000 paise from this month,
 * the first tile shows ₹500. The two oldest ages get the late tone, but only when something is
 * owed.
 */
function figuresOf(clients: readonly Client[]): TileFigure[] {
  const owed = (age: keyof Client['buckets']) => sum(clients, ({ buckets }) => buckets[age]);
  const old = (label: string, paise: number): TileFigure => ({
    label,
    value: formatRupees(paise),
    tone: paise > 0 ? 'late' : 'neutral',
  });
  return [
    { label: 'This month', value: formatRupees(owed('current')) },
    { label: '1 month old', value: formatRupees(owed('1-month')) },
    old('2 months old', owed('2-months')),
    old('3 months or more', owed('3-plus')),
  ];
}

/**
 * Adds every bucket, so "Owed" equals the sum of the four age columns. Money paid ahead isn't
 * subtracted; it has its own column. A new bucket would count here at once, but would need its own
 * entry in `MONEY` to be visible.
 */
const ageing = ({ buckets }: Client): number => sum(Object.values(buckets), paise => paise);

type Money = Pick<TableColumn<Client>, 'header' | 'shortHeader' | 'tint' | 'priority'> & { paise: (client: Client) => number };

/**
 * The header is also the column's key, the key of its total and, for "Owed", the key of the
 * table's initial sort. Headers must therefore be unique, and renaming "Owed" means changing
 * `initialSort` too.
 */
const MONEY: readonly Money[] = [
  { header: 'This month', tint: OWED, paise: ({ buckets }) => buckets.current },
  { header: '1 month', tint: OWED, paise: ({ buckets }) => buckets['1-month'] },
  { header: '2 months', tint: OWED, paise: ({ buckets }) => buckets['2-months'] },
  { header: '3 months or more', shortHeader: '3+ months', tint: OWED, paise: ({ buckets }) => buckets['3-plus'] },
  { header: 'Owed', tint: OWED, paise: ageing },
  { header: 'Paid ahead', tint: 'in', priority: 2, paise: ({ inHandPaise }) => inHandPaise },
];

const OUTSTANDING_COLUMNS: readonly TableColumn<Client>[] = [
  {
    key: 'client',
    header: 'Client',
    width: '26%',
    cell: ({ name }) => <strong>{name}</strong>,
    text: ({ name }) => name,
    sortValue: ({ name }) => name,
  },
  ...MONEY.map(column => moneyColumn({ key: column.header, ...column })),
  {
    key: 'oldest',
    header: 'Oldest unpaid',
    priority: 3,
    // A client without an unpaid month gets an empty cell, because the formatter is called only
    // when there is a month.
    cell: ({ oldestUnpaidMonth: month }) => month && monthText(month),
    // Sorts by the stored month, not by its displayed text, which wouldn't give the order of time.
    sortValue: ({ oldestUnpaidMonth }) => oldestUnpaidMonth,
  },
  {
    key: 'last',
    header: 'Last payment',
    priority: 3,
    cell: ({ lastClientPaymentOn: day }) => day && formatDay(day),
    sortValue: ({ lastClientPaymentOn }) => lastClientPaymentOn,
  },
];

/**
 * Uses `totalCell`, so a column that adds up to zero shows "₹0" here, although a zero in a
 * client's row is a dash.
 */
const totalsOf = (clients: readonly Client[]) =>
  Object.fromEntries(MONEY.map(({ header, paise }) => [header, totalCell(sum(clients, paise))]));
