/*
 * Turns the discount lines of one report into summary tiles, a table per person and a table per
 * discount. The lines come in through the report and are grouped by discountsByPerson for the
 * first table, while the tiles and the second table use them ungrouped. Refused discounts stay
 * visible in the second table, but are left out of the tiles for the amount given and for missing
 * reasons. Percentages are shown as text but sorted by their fractions.
 */
import type { DiscountLine } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import {
  allowedBy,
  countedDiscount,
  discountsByPerson,
  discountsTable,
  type PersonDiscounts,
  percentOf,
} from '@orvane/templates/table';
import { Amount, DataTable, Pill, type PillTone, Section, type TableColumn } from '@orvane/ui-kit';
import { InTiles } from '../../look/page-slots.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { Dash, moneyCell, OWED, totalCell } from '../money-cells.tsx';
import { moneyColumn } from '../money-column.tsx';
import { FigureTiles, type TileFigure } from '../side-column.tsx';
import { type DiscountsRefundsTabProps, dayColumn, invoiceColumn, patientColumn } from './invoice-line-columns.tsx';
import { ReportPrintAndSaveButtons } from './report-print-and-save-buttons.tsx';
import { TwoLines } from './two-lines.tsx';

/**
 * Shows the discounts of the selected days in two tables: the totals of each person who allowed discounts, and every single
 * discount.
 */
export function DiscountsTab({ api, range, timeZone, shell, report, loading }: DiscountsRefundsTabProps) {
  const { data } = report;
  const discounts = data?.discounts ?? [];
  // The first table uses the name as its row key, so each name may occur only once here. The
  // second table is keyed by invoice in the same way and relies on one discount line per invoice.
  const people = discountsByPerson(discounts);
  // Only loaded data can prove that there was no discount, so the sentence is held back while data
  // is missing.
  const empty = data ? 'No discount was given in these days.' : '';
  return (
    <>
      <InTiles>
        <FigureTiles label="Discount figures" figures={figuresOf(discounts, data?.salesBeforeDiscountPaise ?? 0)} />
      </InTiles>
      <ReportPrintAndSaveButtons api={api} range={range} timeZone={timeZone} report={report} table={discountsTable} />
      <Section title="Discounts by who allowed them">
        <DataTable
          label="Discounts by who allowed them"
          columns={PEOPLE_COLUMNS}
          rows={people}
          rowKey={({ name }) => name}
          pageSize={0}
          fill={false}
          initialSort={{ key: 'amount', dir: 'desc' }}
          loading={loading}
          empty={empty}
          {...(people.length > 0 && { totals: { label: 'Everyone', cells: everyone(people) } })}
        />
      </Section>
      <Section title="Every discount">
        <DataTable
          label="Every discount"
          columns={discountColumns(shell)}
          rows={discounts}
          rowKey={({ patientInvoiceId }) => patientInvoiceId}
          fill={false}
          initialSort={{ key: 'amount', dir: 'desc' }}
          loading={loading}
          empty={empty}
        />
      </Section>
    </>
  );
}

/**
 * Calculates the four tiles. With no lines and no sales it still returns all four, so the row of
 * tiles keeps its shape while the report is being read.
 */
function figuresOf(discounts: readonly DiscountLine[], beforePaise: number): TileFigure[] {
  // Waiting discounts still count as given; only refused ones drop out. The amount, the number of
  // invoices and the missing reasons all start from this list.
  const counted = discounts.filter(({ status }) => status !== 'refused');
  const givenPaise = sum(counted, countedDiscount);
  const numberOf = (status: DiscountLine['status']) => discounts.filter(line => line.status === status).length;
  const waiting = numberOf('waiting');
  // Each status except 'applied' means that the discount went for approval. With 10 lines, 7 of
  // them applied, 1 approved, 1 refused and 1 waiting, the tile shows 3 and "1 approved · 1
  // refused · 1 waiting".
  const asked = discounts.length - numberOf('applied');
  const outcomes = [
    `${numberOf('approved')} approved`,
    `${numberOf('refused')} refused`,
    ...(waiting > 0 ? [`${waiting} waiting`] : []),
  ];
  // Can be lower than the number of "No reason" cells in the table, because the table also marks
  // refused lines.
  const unexplained = counted.filter(hasNoReason).length;
  return [
    { label: 'Discounts given', value: formatRupees(givenPaise), detail: `on ${count(counted.length, 'invoice', 'invoices')}` },
    {
      label: 'Of sales before discount',
      value: percentOf(givenPaise, beforePaise),
      detail: `${formatRupees(beforePaise)} before`,
    },
    {
      label: 'Asked above a limit',
      value: asked,
      detail: asked === 0 ? 'none went for approval' : outcomes.join(' · '),
      tone: waiting > 0 ? 'warn' : 'neutral',
    },
    {
      label: 'Without a reason',
      value: unexplained,
      detail: unexplained === 0 ? 'every one has a reason' : 'no reason or note given',
      tone: unexplained > 0 ? 'late' : 'neutral',
    },
  ];
}

/**
 * A note alone is enough to count as a reason.
 */
const hasNoReason = ({ reasonName, note }: DiscountLine) => reasonName === null && note === null;

/**
 * Gives the sort value behind a percentage: ₹500 off ₹2,000 is 0.25. A whole of 0 gives 0, because
 * 0 / 0 would be NaN, which has no place in a sort order.
 */
const partOf = (part: number, whole: number) => (whole === 0 ? 0 : part / whole);

const PEOPLE_COLUMNS: readonly TableColumn<PersonDiscounts>[] = [
  {
    key: 'name',
    header: 'Allowed by',
    cell: ({ name }) => <strong>{name}</strong>,
    text: ({ name }) => name,
    sortValue: ({ name }) => name,
  },
  { key: 'count', header: 'Discounts', align: 'end', cell: person => person.count, sortValue: person => person.count },
  moneyColumn({
    key: 'amount',
    header: 'Amount · given',
    shortHeader: 'Given',
    tint: 'out',
    paise: ({ amountPaise }) => amountPaise,
  }),
  {
    key: 'average',
    header: 'Average off',
    shortHeader: 'Avg off',
    align: 'end',
    cell: ({ amountPaise, grossPaise }) => percentOf(amountPaise, grossPaise),
    // Sorts by the fraction, because as text "10%" would come before "9%".
    sortValue: ({ amountPaise, grossPaise }) => partOf(amountPaise, grossPaise),
  },
  {
    key: 'above',
    header: 'Above a limit',
    shortHeader: 'Above limit',
    align: 'end',
    tint: ({ aboveLimit }) => (aboveLimit > 0 ? OWED : undefined),
    // Zero is shown as a dash, so that only people who went above a limit stand out.
    cell: ({ aboveLimit }) => (aboveLimit === 0 ? <Dash /> : <strong className="text-late">{aboveLimit}</strong>),
    sortValue: ({ aboveLimit }) => aboveLimit,
  },
];

/**
 * Builds the cells of the totals row, whose keys must match the column keys above. The average is
 * the total discount over the total gross, not the mean of the rows: ₹100 off ₹1,000 and ₹300 off
 * ₹2,000 give 400 / 3,000, about 13.3%, where the mean of 10% and 15% would be 12.5%. A sum of 0
 * above a limit becomes a dash.
 */
function everyone(people: readonly PersonDiscounts[]) {
  const amountPaise = sum(people, person => person.amountPaise);
  return {
    count: sum(people, person => person.count),
    amount: totalCell(amountPaise),
    average: percentOf(
      amountPaise,
      sum(people, person => person.grossPaise),
    ),
    above: sum(people, person => person.aboveLimit) || '—',
  };
}

/**
 * 'applied' has no entry on purpose of the type: Partial makes the lookup possibly undefined, and
 * such a line shows no pill.
 */
const STATUS_PILL: Readonly<Partial<Record<DiscountLine['status'], { tone: PillTone; text: string }>>> = {
  approved: { tone: 'ok', text: 'Approved' },
  refused: { tone: 'late', text: 'Refused' },
  waiting: { tone: 'soon', text: 'Waiting' },
};

/**
 * A function rather than a constant, because the invoice column needs the shell to build its
 * links.
 */
const discountColumns = (shell: ShellLink): TableColumn<DiscountLine>[] => [
  dayColumn(({ placedAt }) => placedAt),
  invoiceColumn(shell),
  patientColumn(),
  moneyColumn({
    key: 'amount',
    header: 'Amount · given',
    shortHeader: 'Given',
    tint: 'out',
    width: '6.5rem',
    paise: countedDiscount,
    // Shows the discount that was asked for, struck through if it was refused. The column's own
    // amount comes from countedDiscount instead, so the cell and that amount are separate values.
    cell: ({ status, discountPaise }) =>
      status === 'refused' ? <Amount struck paise={discountPaise} format={formatRupees} /> : moneyCell(discountPaise),
    text: ({ discountPaise }) => formatRupees(discountPaise),
  }),
  {
    key: 'off',
    header: 'Off',
    align: 'end',
    width: '4rem',
    noTitle: true,
    cell: ({ discountPaise, grossPaise }) => percentOf(discountPaise, grossPaise),
    sortValue: ({ discountPaise, grossPaise }) => partOf(discountPaise, grossPaise),
  },
  {
    key: 'reason',
    header: 'Reason',
    // A line with a note but no reason name still goes to TwoLines, with the note as its lower
    // line.
    cell: line =>
      hasNoReason(line) ? <span className="text-warn">No reason</span> : <TwoLines under={line.note}>{line.reasonName}</TwoLines>,
    // Leaves out whichever part is null, so the separator appears only between two parts that
    // exist.
    text: ({ reasonName, note }) => [reasonName, note].filter(part => part !== null).join(' · '),
    sortValue: ({ reasonName }) => reasonName ?? '',
  },
  {
    key: 'by',
    header: 'Allowed by',
    cell: line => {
      // Undefined for an applied discount, in which case the person's name stands without a second
      // line.
      const pill = STATUS_PILL[line.status];
      return <TwoLines under={pill && <Pill tone={pill.tone}>{pill.text}</Pill>}>{allowedBy(line)}</TwoLines>;
    },
    text: allowedBy,
    sortValue: allowedBy,
  },
];
