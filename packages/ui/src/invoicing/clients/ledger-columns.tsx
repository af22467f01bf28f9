/*
 * Turns ledger rows into table cells, choosing the look of each cell by the row's `kind`. Nothing
 * is stored here: which days are expanded comes in through `openDays`, and clicks go back out
 * through `toggle` and `openInvoice`. Most columns give both a `cell` to draw and a plain `text`,
 * and the two can differ, for example where a cell shows a dash and its text is empty.
 */
import { classes, Pill, type TableColumn } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { Dash, ledgerAmount } from '../../finance/money-cells.tsx';
import { owedColumn } from '../../finance/owed-column.tsx';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { signedText } from '../../words/money-text.ts';
import { dayText } from './client-text.ts';
import type { InvoiceLine, LedgerRow } from './ledger-rows.ts';

export type OpenInvoice = (invoice: { id: string; number: string }) => void;

type LedgerColumns = {
  /** The keys of the expanded days, whose invoices are listed. */
  openDays: ReadonlySet<string>;
  /** Expands or collapses a day. */
  toggle: (key: string) => void;
  /**
   * If left out, invoice numbers are passed on without an action to open them.
   */
  openInvoice?: OpenInvoice | undefined;
};

const STRUCK = 'text-muted line-through';

export function ledgerColumns({ openDays, toggle, openInvoice }: LedgerColumns): TableColumn<LedgerRow>[] {
  function details(row: LedgerRow): ReactNode {
    switch (row.kind) {
      case 'invoice':
        return <InvoiceDetails invoice={row.invoice} openInvoice={openInvoice} />;
      case 'invoices':
        // The row's key is what `openDays` holds. It ends in `:late` for late invoices, so the two
        // groups of one day, such as `invoices-2026-11-05` and `invoices-2026-11-05:late`, expand
        // separately.
        return <DayButton row={row} open={openDays.has(row.key)} onToggle={() => toggle(row.key)} />;
      case 'edge':
        return <strong>{row.details}</strong>;
      default:
        // Opening balances, their voidings, payments and statements end up here. Only struck ones
        // are crossed out.
        return row.struck ? <span className={STRUCK}>{row.details}</span> : row.details;
    }
  }
  return [
    { key: 'day', header: 'Day', width: '6.25rem', wrap: true, cell: row => (row.kind === 'invoice' ? null : dayText(row.day)) },
    { key: 'details', header: 'Details', wrap: true, cell: details, text: row => row.details },
    {
      key: 'charged',
      header: 'Charged · owes more',
      shortHeader: 'Charged',
      align: 'end',
      width: '6rem',
      tint: 'out',
      cell: row => amountCell(row, row.debitPaise, '+'),
      text: row => (row.debitPaise === undefined ? '' : signedText(row.debitPaise)),
    },
    {
      key: 'paid',
      header: 'Paid · owes less',
      shortHeader: 'Paid',
      align: 'end',
      width: '6rem',
      tint: 'in',
      // The credit is stored as a positive number, so the minus is added here, and `text` negates
      // the number instead.
      cell: row => amountCell(row, row.creditPaise, '−'),
      text: row => (row.creditPaise === undefined ? '' : signedText(-row.creditPaise)),
    },
    owedColumn('owes', 'Owes'),
  ];
}

/** In these kinds of rows, a cell without an amount stays blank. In all other rows it shows a dash. */
const WITHOUT_AMOUNTS: ReadonlySet<LedgerRow['kind']> = new Set(['edge', 'invoice', 'statement']);

function amountCell(row: LedgerRow, paise: number | undefined, sign: '+' | '−'): ReactNode {
  // Tests for undefined, not for zero: a day with only cancelled invoices has a debit of 0 and
  // goes on to `ledgerAmount` instead of getting a dash.
  if (paise === undefined) return WITHOUT_AMOUNTS.has(row.kind) ? null : <Dash />;
  const amount = ledgerAmount(paise, row.struck, sign);
  // An expanded invoice's amount is muted because the row of its day already includes it, unless
  // it was cancelled. It is not a further charge.
  return row.kind === 'invoice' ? <span className="text-small text-muted">{amount}</span> : amount;
}

function InvoiceDetails({ invoice, openInvoice }: { invoice: InvoiceLine; openInvoice: OpenInvoice | undefined }) {
  const { patientInvoiceId, number, patientName, items, cancelled } = invoice;
  const open = openInvoice && {
    name: `Open invoice ${number}`,
    onOpen: () => openInvoice({ id: patientInvoiceId, number }),
  };
  // The pill stays outside the crossed-out span, so the word "Cancelled" itself is not struck
  // through.
  return (
    <span className="pl-4 text-small">
      <span className={classes(cancelled && STRUCK)}>
        <PatientInvoiceRef number={number} open={open} /> · {patientName}
        {items.length > 0 && ` · ${items.join(', ')}`}
      </span>
      {cancelled && (
        <>
          {' '}
          <Pill tone="late">Cancelled</Pill>
        </>
      )}
    </span>
  );
}

type DayButtonProps = { row: Extract<LedgerRow, { kind: 'invoices' }>; open: boolean; onToggle: () => void };

/**
 * The label names the day and says "late" where it applies, because one day can have two such
 * buttons that would otherwise sound the same to a screen reader. The arrow is hidden from it, as
 * `aria-expanded` already tells the state.
 */
function DayButton({ row, open, onToggle }: DayButtonProps) {
  return (
    <button
      type="button"
      aria-expanded={open}
      aria-label={`${open ? 'Hide' : 'Show'} the ${row.late ? 'late ' : ''}invoices of ${dayText(row.day)}`}
      onClick={onToggle}
      className="text-start text-accent underline-offset-3 hover:underline"
    >
      <span aria-hidden="true" className={classes('inline-block transition-transform', open && 'rotate-90')}>
        ▸
      </span>{' '}
      {row.details}
    </button>
  );
}
