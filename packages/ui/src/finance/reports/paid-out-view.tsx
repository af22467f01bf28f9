/*
 * Shows the money paid out in the selected days as tiles, as bars by kind and as a sortable table.
 * One request for the range feeds all three, so they work from the same list of payments, which is
 * empty until data arrives. The tiles group the payments by how they were made, while the bars and
 * the Kind column take their grouping from shared helpers. Amounts stay in paise until they are
 * formatted.
 */
import type { PaidOut } from '@orvane/contracts';
import { isCash, sum } from '@orvane/domain';
import { paidOutByKind, paidOutHow, paidOutKind, paidOutTable } from '@orvane/templates/table';
import { DataTable, Pill, type TableColumn } from '@orvane/ui-kit';
import { InSide, InTiles } from '../../look/page-slots.tsx';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { dayName } from '../day-name.ts';
import { totalCell, toward } from '../money-cells.tsx';
import { moneyColumn } from '../money-column.tsx';
import { ReportProblem } from '../report-problem.tsx';
import { FigureTiles, type TileFigure } from '../side-column.tsx';
import { ReportNote } from './report-note.tsx';
import { ReportPrintAndSaveButtons } from './report-print-and-save-buttons.tsx';
import type { ReportProps } from './report-props.ts';
import { TwoLines } from './two-lines.tsx';
import { tableLoadingState, useReportForDays } from './use-report-for-days.ts';

type Payment = PaidOut['lines'][number];

const amountOf = ({ amountPaise }: Payment) => amountPaise;

/** Lists every payment that the lab made in the selected days. */
export function PaidOutView(props: ReportProps) {
  const { api, range, timeZone } = props;
  const report = useReportForDays(props, days => api.paidOut(days));
  const { data, problem, reload } = report;
  // Before the first answer, and while the range is invalid, this is an empty list, so the tiles
  // show ₹0 and 0 payments instead of failing.
  const lines = data?.lines ?? [];
  // The bars and the totals row are left out when there are no lines. The message that nothing was
  // paid out waits for data, so that a failed or unfinished request isn't mistaken for an empty
  // period.
  return (
    <div className="grid gap-3">
      <ReportProblem problem={problem} onRetry={reload} />
      <InTiles>
        <FigureTiles label="Paid out figures" figures={paidOutFigures(lines)} />
      </InTiles>
      <ReportPrintAndSaveButtons api={api} range={range} timeZone={timeZone} report={report} table={paidOutTable} />
      {lines.length > 0 && (
        <InSide part="figures">
          <ReportNote title="By kind">
            <ByKind lines={lines} />
          </ReportNote>
        </InSide>
      )}
      <DataTable
        label="Money paid out"
        columns={COLUMNS}
        rows={lines}
        rowKey={({ id }) => id}
        fill={false}
        initialSort={{ key: 'day', dir: 'desc' }}
        loading={tableLoadingState(range, report)}
        empty={data ? 'Nothing was paid out in these days.' : ''}
        {...(lines.length > 0 && { totals: { label: 'Total', cells: { amount: totalCell(sum(lines, amountOf)) } } })}
      />
    </div>
  );
}

/**
 * Returns how the payment was made. Upper and lower case are ignored for "bank", because the code is "BANK" if the lab added this
 * payment mode itself.
 */
function wayOf({ modeCode }: Payment): 'bank' | 'cash' | 'other' {
  // Each payment gets exactly one way, and unknown codes fall into "other". This is why the three
  // mode tiles add up to "Paid out".
  if (isCash(modeCode)) return 'cash';
  return modeCode.toLowerCase() === 'bank' ? 'bank' : 'other';
}

export function paidOutFigures(lines: readonly Payment[]): TileFigure[] {
  // Adds up the payments marked as taken from a drawer, whatever their mode code. It only fills
  // the detail text of the Cash tile and isn't added to any total.
  const tillPaise = sum(
    lines.filter(({ drawer }) => drawer),
    amountOf,
  );
  const tile = (label: string, some: readonly Payment[], detail = count(some.length, 'payment', 'payments')) => ({
    label,
    value: formatRupees(sum(some, amountOf)),
    detail,
  });
  // Object.groupBy leaves out groups that have no payment, so each one needs an empty list as its
  // default for the tile to show zero.
  const { bank = [], cash = [], other = [] } = Object.groupBy(lines, wayOf);
  return [
    tile('Paid out', lines),
    tile('Bank transfer', bank),
    tile('UPI, card and other', other),
    tile('Cash', cash, tillPaise === 0 ? 'none from the till' : `${formatRupees(tillPaise)} from the till, counted in Cash`),
  ];
}

/**
 * For example, ₹100 next to ₹10,000 rounds to 1 and is raised to 2, while ₹5,000 gives 50. If the
 * largest amount is zero or less, the bar is 0, which also avoids a division by zero.
 */
const LEAST_BAR = 2;

/** The length of a bar in percent of the longest one. At least 2%, so that small amounts stay visible. */
const barOf = (paise: number, largestPaise: number): number =>
  largestPaise <= 0 ? 0 : Math.max(LEAST_BAR, Math.round((paise / largestPaise) * 100));

function ByKind({ lines }: { lines: readonly Payment[] }) {
  const kinds = paidOutByKind(lines);
  // Takes the first kind as the full-length bar, so the helper has to return the largest amount
  // first. A larger one further down would get a width above 100%.
  const largestPaise = kinds[0]?.amountPaise ?? 0;
  return (
    <ul aria-label="Paid out by kind" className="grid gap-2 text-small">
      {kinds.map(({ name, amountPaise }) => (
        <li key={name}>
          <span className="flex justify-between gap-2">
            <span className="min-w-0 wrap-anywhere">{name}</span>
            <span className="font-mono tabular-nums">{formatRupees(amountPaise)}</span>
          </span>
          <span aria-hidden="true" className="mt-1 block h-1.5 overflow-hidden rounded-full bg-ground">
            <span className="block h-full bg-accent-fill" style={{ width: `${barOf(amountPaise, largestPaise)}%` }} />
          </span>
        </li>
      ))}
    </ul>
  );
}

const COLUMNS: readonly TableColumn<Payment>[] = [
  {
    key: 'day',
    header: 'Day',
    width: '6rem',
    cell: ({ day }) => dayName(day),
    // Sorts by day and time as text. One number for both would be so large that the milliseconds would be rounded away.
    sortValue: ({ day, recordedAt }) => `${day} ${new Date(recordedAt).toISOString()}`,
  },
  {
    key: 'payee',
    header: 'Paid to',
    cell: ({ payee, note }) => (
      <TwoLines under={note}>
        <strong>{payee}</strong>
      </TwoLines>
    ),
    // The cell is an element that also holds the note, so the plain name is given separately as
    // its text and for sorting.
    text: ({ payee }) => payee,
    sortValue: ({ payee }) => payee,
  },
  {
    key: 'kind',
    header: 'Kind',
    // Payments with a vendor name stand out as a pill. Text and sorting use the same plain kind
    // for both looks.
    cell: line => (line.vendorName ? <Pill tone="info">{paidOutKind(line)}</Pill> : paidOutKind(line)),
    text: paidOutKind,
    sortValue: paidOutKind,
  },
  { key: 'how', header: 'How', priority: 2, cell: paidOutHow, sortValue: paidOutHow },
  moneyColumn({
    key: 'amount',
    header: toward('Amount', 'out'),
    tint: 'out',
    width: '7rem',
    paise: amountOf,
    cell: line => <strong>{totalCell(amountOf(line))}</strong>,
  }),
  { key: 'by', header: 'Entered by', priority: 2, cell: ({ enteredBy }) => enteredBy, sortValue: ({ enteredBy }) => enteredBy },
];
