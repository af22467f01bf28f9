// Lists entries that reached the server after their month was closed.
import type { ClosedMonth, DayBookLine, LateApartLine } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { lateEntryDetails, shortDay } from '@orvane/templates/table';
import { Amount, DataTable, Section, type TableColumn } from '@orvane/ui-kit';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees, signedText } from '../../words/money-text.ts';
import { credit, debit, LEDGER_WIDTHS } from '../money-cells.tsx';
import { VoidedDetails, voidedText } from './ledger-cells.tsx';
import { monthOnly } from './months.ts';

/**
 * A late line together with what its row needs. The key holds the name of the source list and a
 * position, because `late` and `lateVoided` both count from 0. `voided` is undefined for a line
 * that counts. Even an empty reason marks the line as voided, because the code below compares with
 * undefined.
 */
type InResult = { key: string; line: DayBookLine; arrived: string | undefined; voided?: string };
/**
 * A row of the second table. Its rows come from two differently shaped sources, so both are
 * brought into this form. `arrived` is the day on which the entry is listed, and `belongsDay` the
 * earlier day it was meant for, if there is one.
 */
type Apart = Pick<LateApartLine, 'details' | 'account' | 'amountPaise'> & {
  key: string;
  arrived: string | undefined;
  belongsDay: string | undefined;
};

/**
 * Both lists below use this one test, one negated and one not, so a line of `late` can't appear in
 * both tables.
 */
const isPayment = ({ kind }: DayBookLine) => kind === 'vendor-payment';

/**
 * Returns the entries that arrived after the month was closed, sorted by arrival. Voided entries are included. Payments to
 * vendors are left out, because they don't affect the lab's profit.
 */
export function listLateProfitLines({ late, lateVoided }: ClosedMonth): InResult[] {
  // Keys are given before filtering and sorting, so they depend on the position in the report and
  // not on the position in the table.
  const rows = [
    ...late.map((line, at) => ({ key: `late-${at}`, line, arrived: line.day })),
    ...lateVoided.map((line, at) => ({ key: `voided-${at}`, line, arrived: line.day, voided: line.reason })),
  ];
  // `filter` returns a new array, so sorting it in place leaves the report's own lists untouched.
  return rows.filter(({ line }) => !isPayment(line)).sort((a, b) => byDay(a.arrived, b.arrived));
}

/**
 * Compares days as text, which is also calendar order for `YYYY-MM-DD`. A missing day becomes ''
 * and comes first. Equal days give 0, and because sorting is stable, a late line then stays ahead
 * of a voided one of the same day.
 */
const byDay = (a = '', b = '') => (a < b ? -1 : Number(a > b));

/**
 * Returns the entries that arrived after their month was closed and that don't change the lab's profit. These are all entries in
 * `lateApart`, and the payments to vendors in `late`. A payment that is in both lists is returned only once.
 */
export function lateApart({ late, lateApart: apart }: ClosedMonth): Apart[] {
  // All refs of the apart lines in one set. If an apart line has the refs a and b, a payment in
  // `late` with the ref b counts as listed already.
  const listed = new Set(apart.flatMap(({ refs }) => refs));
  // One shared ref is enough to drop a payment. A payment without refs is kept, because `some`
  // returns false for an empty list.
  const payments = late.filter(line => isPayment(line) && !line.refs.some(ref => listed.has(ref)));
  // In the apart rows, `details` must come after the spread, or the line's own text would replace
  // the one from `lateEntryDetails`. In the payment rows, `late` is the field of that line and
  // hides the list of the same name.
  return [
    ...apart.map((line, at) => ({ ...line, details: lateEntryDetails(line), key: `apart-${at}`, arrived: line.day })),
    ...payments.map(({ day, late, details, notInResultPaise }, at) => ({
      key: `payment-${at}`,
      arrived: day,
      belongsDay: late?.belongsDay,
      details,
      account: '',
      amountPaise: notInResultPaise,
    })),
  ];
}

/**
 * Adds the late lines to the saved result without changing it. With a result of 100000, a late
 * income of 5000, a late expense of 2000 and a voided expense of 900, it returns 103000. Voided
 * lines are listed but don't count, and payments to vendors are already left out by
 * `listLateProfitLines`.
 */
export const resultWithLateEntriesPaise = (closed: ClosedMonth): number =>
  closed.resultPaise +
  sum(
    listLateProfitLines(closed).filter(({ voided }) => voided === undefined),
    ({ line }) => line.plusPaise - line.minusPaise,
  );

const dayText = (day: string | undefined) => (day ? shortDay(day) : '—');
/**
 * Returns a missing day as it is, so that `ForDay` shows nothing for an entry without an original
 * day.
 */
const forDay = (day: string | undefined) => day && `for ${shortDay(day)}`;
const ForDay = ({ day }: { day: string | undefined }) => day && <span className="text-muted"> {forDay(day)}</span>;
const ARRIVED = { key: 'arrived', header: 'Arrived', width: '5.5rem' } as const;

const IN_RESULT: TableColumn<InResult>[] = [
  { ...ARRIVED, cell: row => dayText(row.arrived), sortValue: row => row.arrived ?? '' },
  {
    key: 'entry',
    header: 'Entry',
    wrap: true,
    // An entry that was voided with an empty reason is still struck through, because only
    // undefined means "not voided".
    cell: ({ line, voided }) => (
      <>
        {voided === undefined ? line.details : <VoidedDetails details={line.details} reason={voided} />}
        <ForDay day={line.late?.belongsDay} />
      </>
    ),
    // Gives the same parts as the cell, but as plain text: the details, the original day and the
    // reason for voiding.
    text: ({ line, voided }) =>
      joinWithDots(line.details, forDay(line.late?.belongsDay), voided === undefined ? undefined : voidedText(voided)),
    sortValue: row => row.line.details,
  },
  {
    key: 'debit',
    header: 'Debit · out',
    align: 'end',
    tint: 'out',
    width: LEDGER_WIDTHS.amount,
    // A voided line keeps its amount in the table. The second argument tells the cell that the
    // line is voided.
    cell: ({ line, voided }) => debit(line.minusPaise, voided !== undefined),
    // `minusPaise` is a positive number, so it is negated here to read as money going out. Sorting
    // uses the positive number, so a larger expense ranks higher.
    text: ({ line }) => signedText(-line.minusPaise),
    sortValue: ({ line }) => line.minusPaise,
  },
  {
    key: 'credit',
    header: 'Credit · in',
    align: 'end',
    tint: 'in',
    width: LEDGER_WIDTHS.amount,
    cell: ({ line, voided }) => credit(line.plusPaise, voided !== undefined),
    text: ({ line }) => signedText(line.plusPaise),
    sortValue: ({ line }) => line.plusPaise,
  },
];

/**
 * Payments taken from `late` have an empty account, so their account cell stays blank. Their
 * amount comes from `notInResultPaise`.
 */
const APART: TableColumn<Apart>[] = [
  { ...ARRIVED, cell: row => dayText(row.arrived), sortValue: row => row.arrived ?? '' },
  {
    key: 'entry',
    header: 'Entry',
    wrap: true,
    cell: row => (
      <>
        {row.details}
        <ForDay day={row.belongsDay} />
      </>
    ),
    text: row => joinWithDots(row.details, forDay(row.belongsDay)),
    sortValue: row => row.details,
  },
  {
    key: 'account',
    header: 'Account',
    wrap: true,
    cell: row => <span className="text-muted">{row.account}</span>,
    sortValue: row => row.account,
  },
  {
    key: 'amount',
    header: 'Amount',
    align: 'end',
    width: LEDGER_WIDTHS.amount,
    cell: row => <Amount paise={row.amountPaise} format={formatRupees} />,
    text: row => formatRupees(row.amountPaise),
    sortValue: row => row.amountPaise,
  },
];

/**
 * Shows two tables, split by whether an entry changes the result. The sentence below the first
 * table appears as soon as that table has a row. If all its rows are voided, the amount there
 * equals the saved result.
 */
export function LateEntriesSection({ closed }: { closed: ClosedMonth }) {
  const month = monthOnly(closed.month);
  const inResult = listLateProfitLines(closed);
  // Each title is used twice, as the visible heading and as the label of the table, so the two
  // can't differ.
  const titles = { inResult: `Late for ${month}, in the result`, apart: `Late for ${month}, shown apart` };
  return (
    <div className="grid gap-4">
      <Section title={titles.inResult} hint={<Muted>Each counts on the day it arrived, in an open month</Muted>}>
        <DataTable
          label={titles.inResult}
          columns={IN_RESULT}
          rows={inResult}
          rowKey={row => row.key}
          pageSize={0}
          fill={false}
          empty={`Nothing for ${month} that counts in the result has come in since it was closed.`}
        />
        {inResult.length > 0 && (
          <p className="mt-2 text-small text-muted">
            Had they arrived in time, {month}’s result would read{' '}
            <Amount signed paise={resultWithLateEntriesPaise(closed)} format={formatRupees} />
          </p>
        )}
      </Section>
      <Section title={titles.apart} hint={<Muted>Move money but not the result</Muted>}>
        <DataTable
          label={titles.apart}
          columns={APART}
          rows={lateApart(closed)}
          rowKey={row => row.key}
          pageSize={0}
          fill={false}
          empty={`No payment, removal or opening balance for ${month} has come in since it was closed.`}
        />
      </Section>
    </div>
  );
}

const Muted = ({ children }: { children: string }) => <span className="text-small text-muted">{children}</span>;
