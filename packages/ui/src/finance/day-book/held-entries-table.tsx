/*
 * Draws expense and income entries as a table grouped by day, with the newest day first and voided
 * entries last within their day. `outOf` and `inOf` split an amount into the two money columns and
 * also feed the totals, which leave voided entries out although their rows stay visible. The
 * caller supplies the entries, the label of the totals and, if wanted, the buttons of a row.
 */
import type { VoucherEntry } from '@orvane/application';
import { sum } from '@orvane/domain';
import { formatDay } from '@orvane/templates/table';
import { DataTable, type TableColumn } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { signedText } from '../../words/money-text.ts';
import { credit, debit, LEDGER_WIDTHS } from '../money-cells.tsx';
import { ACTIONS_WIDTH } from './day-book-rows.tsx';
import { detailsOf } from './held-entries.ts';
import { type AddForDay, dayLabel, ledgerTotals, VoidedDetails, voidedText } from './ledger-cells.tsx';
import { MovingLines } from './moving-lines.tsx';

/**
 * An expense of 120,000 paise gives 120,000 here and 0 from `inOf`, so an amount is never counted
 * on both sides.
 */
const outOf = ({ kind, amountPaise }: VoucherEntry) => (kind === 'expense' ? amountPaise : 0);
const inOf = ({ kind, amountPaise }: VoucherEntry) => (kind === 'income' ? amountPaise : 0);
const isVoided = (entry: VoucherEntry) => entry.void !== null;

const COLUMNS: TableColumn<VoucherEntry>[] = [
  {
    key: 'details',
    header: 'Details',
    wrap: true,
    cell: entry => {
      const details = detailsOf(entry);
      return entry.void ? <VoidedDetails details={details} reason={entry.void.reason} /> : details;
    },
    text: entry => joinWithDots(detailsOf(entry), entry.void && voidedText(entry.void.reason)),
    sortValue: detailsOf,
  },
  {
    key: 'debit',
    header: 'Debit · out',
    align: 'end',
    tint: 'out',
    width: LEDGER_WIDTHS.amount,
    cell: entry => debit(outOf(entry), isVoided(entry)),
    // Negated, so that the text of an expense carries its direction without the column.
    text: entry => signedText(-outOf(entry)),
    sortValue: outOf,
  },
  {
    key: 'credit',
    header: 'Credit · in',
    align: 'end',
    tint: 'in',
    width: LEDGER_WIDTHS.amount,
    cell: entry => credit(inOf(entry), isVoided(entry)),
    text: entry => signedText(inOf(entry)),
    sortValue: inOf,
  },
];

/**
 * Equal texts must give zero, because the sort below then goes on to its next rule. For
 * "2026-11-07" and "2026-11-08" it returns 1, which puts the later day first.
 */
const descending = (a: string, b: string) => (a < b ? 1 : -Number(a > b));

type LocalEntriesTableProps = {
  entries: readonly VoucherEntry[];
  rowActions?: ((entry: VoucherEntry) => ReactNode) | undefined;
  onAddForDay?: AddForDay | undefined;
  totalsLabel: string;
};

/** Shows the income and expenses stored on this computer. The table looks like the day book, but has no sales and balances. */
export function LocalEntriesTable({ entries, rowActions, onAddForDay, totalsLabel }: LocalEntriesTableProps) {
  const live = entries.filter(entry => !isVoided(entry));
  // Sorts a copy, because the array belongs to the caller.
  const sorted = entries.toSorted(
    (a, b) =>
      descending(a.labBusinessDay, b.labBusinessDay) ||
      Number(isVoided(a)) - Number(isVoided(b)) ||
      descending(a.recordedAt, b.recordedAt),
  );
  return (
    <MovingLines order={sorted.map(entry => `${entry.id} ${isVoided(entry)}`)}>
      <DataTable
        label="Day book"
        columns={COLUMNS}
        rows={sorted}
        rowKey={entry => entry.id}
        groupBy={entry => entry.labBusinessDay}
        groupLabel={day => dayLabel(day, onAddForDay)}
        groupRowLabel={formatDay}
        {...(rowActions && {
          // A voided entry gives false, which React draws as nothing, so `rowActions` is only
          // called for valid entries.
          actions: (entry: VoucherEntry) => !isVoided(entry) && rowActions(entry),
          actionsWidth: ACTIONS_WIDTH,
        })}
        totals={ledgerTotals(totalsLabel, sum(live, outOf), sum(live, inOf))}
        pageSize={0}
        fill={false}
        empty="Nothing in these days."
      />
    </MovingLines>
  );
}
