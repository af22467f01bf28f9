/*
 * Turns a day book report and this computer's own entries into one table, grouped by day. The
 * lines come from ledgerLines, and the columns choose by the kind of line what is shown, from a
 * voided entry to an invoice listed below its sale. One sale at a time can be open; its key is the
 * state held here, and it decides for which day the patient invoices are read and where they are
 * inserted. A column gives a cell, a plain text and a value to sort by, so a new kind of line has
 * to be considered in all three.
 */
import type { VoucherEntry } from '@orvane/application';
import type { ClosedMonth, DayBookReport } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { formatDay } from '@orvane/templates/table';
import { Amount, classes, DataTable, Figure, Pill, type TableColumn } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { invoiceLink, PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { count } from '../../words/count.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees, signedText } from '../../words/money-text.ts';
import { usePatientInvoicesBehind } from '../invoices-behind.tsx';
import { lateText } from '../late-text.ts';
import { credit, Dash, debit, LEDGER_WIDTHS } from '../money-cells.tsx';
import { type AddForDay, dayLabel, ledgerTotals, VoidedDetails, voidedText, WrappingPill } from './ledger-cells.tsx';
import { balanceText, insertInvoicesOfSale, type LedgerLine, type LineFigures, ledgerLines } from './ledger-lines.ts';
import { MovingLines } from './moving-lines.tsx';

export type DayBookRowsProps = {
  api: Pick<Bridge, 'collectionStatement'>;
  report: DayBookReport;
  timeZone: string;
  rowActions?: ((entry: VoucherEntry) => ReactNode) | undefined;
  unsent: readonly VoucherEntry[];
  held: readonly VoucherEntry[];
  onAddForDay?: AddForDay | undefined;
  shell: ShellLink;
  /** The final figures of the shown month, such as its profit or loss. Null unless a whole closed month is shown. */
  closed: ClosedMonth | null;
  totalsLabel: string;
  /** Says how many entries are missing from the totals. */
  note: string | undefined;
};

export function DayBookRows(props: DayBookRowsProps) {
  const { api, report, timeZone, rowActions, unsent, held, onAddForDay, shell, closed, totalsLabel, note } = props;
  // Built without the invoices of the open sale. MovingLines gets the keys of these lines, so
  // opening a sale does not change the order that it is given.
  const lines = ledgerLines(report, unsent, held);
  const [opened, setOpened] = useState<string | null>(null);
  // Looked up by key in the fresh lines. If a reload drops the line, nothing is open, even though
  // the key is still stored.
  const sale = lines.find(({ key, line }) => key === opened && line.kind === 'sale');
  // Sales that reached the server after their month was closed are listed on a later day. Their invoices are found under the
  // original day.
  const saleDay = sale ? (sale.line.late?.belongsDay ?? sale.day) : null;
  const refs = sale?.line.refs ?? [];
  // Hooks have to run on each render, so without an open sale this one gets null for the range
  // instead of being skipped.
  const behind = usePatientInvoicesBehind(api, saleDay ? { from: saleDay, to: saleDay } : null, refs, timeZone);

  // Since a single key is stored, opening a second sale closes the first.
  const toggle = (row: LedgerLine & { kind: 'server' }) => setOpened(row.isOpen ? null : row.key);
  return (
    <MovingLines order={lines.map(({ key }) => key)}>
      <DataTable
        label="Day book"
        columns={columnsFor(shell, toggle)}
        rows={insertInvoicesOfSale(lines, sale, behind)}
        rowKey={row => row.key}
        groupBy={row => row.day}
        groupLabel={day => dayLabel(day, onAddForDay)}
        groupRowLabel={formatDay}
        {...(rowActions && { actions: ({ entry }: LedgerLine) => entry && rowActions(entry), actionsWidth: ACTIONS_WIDTH })}
        totals={ledgerTotals(totalsLabel, report.minusPaise, report.plusPaise, closed?.resultPaise ?? report.netPaise, note)}
        pageSize={0}
        fill={false}
        empty="Nothing in these days."
      />
    </MovingLines>
  );
}

/** The width of the column with the buttons: three icons fit in. */
export const ACTIONS_WIDTH = '6.75rem';

/**
 * These rows carry a `line` like the others, but show no debit, balance or late mark, so the
 * columns have to test for them before they use its figures.
 */
const isUnderSale = (row: LedgerLine) => row.kind === 'invoice' || row.kind === 'note';
const isVendorPayment = (row: LedgerLine) => row.line.kind === 'vendor-payment';
const isVoided = (row: LedgerLine) => row.kind === 'voided';

const columnsFor = (shell: ShellLink, toggle: (row: LedgerLine & { kind: 'server' }) => void): TableColumn<LedgerLine>[] => [
  {
    key: 'details',
    header: 'Details',
    wrap: true,
    cell: row => (
      <>
        <Details row={row} shell={shell} onToggle={toggle} />
        {row.line.late && !isUnderSale(row) && (
          <div>
            <Pill tone="late">{lateText(row.line.late.belongsDay)}</Pill>
          </div>
        )}
      </>
    ),
    text: row => hoverText(row),
    sortValue: row => row.line.details,
  },
  {
    key: 'debit',
    header: 'Debit · out',
    align: 'end',
    tint: 'out',
    width: LEDGER_WIDTHS.amount,
    // A vendor payment has its amount in notInResultPaise, so it does not go through debit(). It
    // is shown in grey: 40000 paise appear as ₹400.
    cell: row => {
      if (isUnderSale(row)) return null;
      if (!isVendorPayment(row)) return debit(row.line.minusPaise, isVoided(row));
      return (
        <Figure
          text={formatRupees(row.line.notInResultPaise)}
          className={classes('text-muted', isVoided(row) && 'line-through')}
        />
      );
    },
    // minusPaise counts money out as a positive number, so the sign is turned: 35000 goes to
    // signedText as -35000. A vendor payment gives no text here, since its amount is not part of
    // the result.
    text: row => (isUnderSale(row) || isVendorPayment(row) ? '' : signedText(-row.line.minusPaise)),
    sortValue: row => row.line.minusPaise,
  },
  {
    key: 'credit',
    header: 'Credit · in',
    align: 'end',
    tint: 'in',
    width: LEDGER_WIDTHS.amount,
    cell: row => {
      if (row.kind === 'invoice') {
        const { netPaise, cancelled } = row.invoice;
        // The day's sales don't include an invoice that was cancelled on the same day.
        return <Amount struck={cancelled} paise={netPaise} format={formatRupees} />;
      }
      if (row.kind === 'note') return null;
      return isVendorPayment(row) ? <Dash /> : credit(row.line.plusPaise, isVoided(row));
    },
    text: row => (isUnderSale(row) || isVendorPayment(row) ? '' : signedText(row.line.plusPaise)),
    // An invoice sorts by the figure of its line, not by its own netPaise. With its own amount, it
    // could move away from the sale that it belongs to.
    sortValue: row => row.line.plusPaise,
  },
  {
    key: 'balance',
    header: 'Balance',
    align: 'end',
    width: LEDGER_WIDTHS.balance,
    cell: row => !isUnderSale(row) && <Balance paise={row.balancePaise} />,
    text: row => (isUnderSale(row) ? '' : row.balancePaise === 0 ? '—' : balanceText(row.balancePaise)),
    sortValue: row => row.balancePaise,
  },
];

/**
 * A negative balance gets the warning colour and a positive one the ok colour, while zero becomes
 * a dash. For example, -1234567833 paise read “₹1,23,45,678.33 Dr”.
 */
function Balance({ paise }: { paise: number }) {
  if (paise === 0) return <Dash />;
  return <Figure text={balanceText(paise)} className={paise < 0 ? 'text-warn' : 'text-ok'} />;
}

const saleText = ({ details, refs }: LineFigures) => `${details} · ${count(refs.length, 'invoice', 'invoices')}`;

type DetailsProps = { row: LedgerLine; shell: ShellLink; onToggle: (row: LedgerLine & { kind: 'server' }) => void };

/**
 * There is no default branch. A new kind of row without a case here would show nothing, and
 * because ReactNode allows undefined, the return type alone does not reveal the gap.
 */
function Details({ row, shell, onToggle }: DetailsProps): ReactNode {
  const { line } = row;
  switch (row.kind) {
    case 'invoice': {
      const { patientInvoiceId: id, number, patientName, cancelled } = row.invoice;
      return (
        <span className="flex flex-wrap items-baseline gap-2 pl-4">
          <PatientInvoiceRef number={number} open={invoiceLink(shell, { id, number })} />
          <span className="text-muted">{patientName}</span>
          {cancelled && <Pill tone="late">Cancelled</Pill>}
        </span>
      );
    }
    case 'note':
      return <span className="block pl-4 text-muted">{row.note}</span>;
    case 'voided':
      return <VoidedDetails details={line.details} reason={row.reason} />;
    case 'unsent':
      return `Not sent yet · ${line.details}`;
    case 'server':
      if (line.kind !== 'sale') return entryDetails(line);
      return (
        <button
          type="button"
          aria-expanded={row.isOpen}
          onClick={() => onToggle(row)}
          className="text-start text-accent underline-offset-3 hover:underline"
        >
          {saleText(line)}
        </button>
      );
  }
}

function entryDetails({ kind, details }: LineFigures): ReactNode {
  if (kind !== 'vendor-payment') return details;
  return (
    <>
      <span className="text-muted">{details}</span>
      <WrappingPill>Paid to vendor, not in the result</WrappingPill>
    </>
  );
}

function hoverText(row: LedgerLine): string {
  const { line } = row;
  if (row.kind === 'note') return row.note;
  if (row.kind === 'invoice') {
    return joinWithDots(row.invoice.number, row.invoice.patientName, row.invoice.cancelled && 'Cancelled');
  }
  return joinWithDots(wordsOf(row), line.late && lateText(line.late.belongsDay));
}

/**
 * The order matters: voided and unsent are tested before the kind of the line. A voided vendor
 * payment therefore gives the reason of its void, not the words “not in result”.
 */
function wordsOf(row: LedgerLine): string {
  const { line } = row;
  if (row.kind === 'voided') return `${line.details} · ${voidedText(row.reason)}`;
  if (row.kind === 'unsent') return `Not sent yet · ${line.details}`;
  if (line.kind === 'vendor-payment') return `${line.details} · ${formatRupees(line.notInResultPaise)} (not in result)`;
  return line.kind === 'sale' ? saleText(line) : line.details;
}
