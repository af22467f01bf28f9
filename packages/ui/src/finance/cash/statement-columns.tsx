// The table columns of the collection statement, which lists the money that the lab took in a period.
import type { CancelledRow, CollectedRow, CollectionStatement, InvoiceRow } from '@orvane/contracts';
import { Amount, type MoneyTint, Pill, type TableColumn } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { invoiceLink, PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import { LEDGER_WIDTHS, OWED } from '../money-cells.tsx';
import { moneyColumn } from '../money-column.tsx';

/**
 * The least that a row needs for invoiceColumn, which lets the three invoice tables share that
 * column although their row types differ.
 */
type Invoice = { patientInvoiceId: string; number: string };

/**
 * Builds the invoice number column, with an optional pill behind the number. `mark` returns the
 * pill's words, or false for no pill, which is also the default.
 */
const invoiceColumn = <Row extends Invoice>(
  shell: ShellLink | undefined,
  mark: (row: Row) => string | false = () => false,
): TableColumn<Row> => ({
  key: 'invoice',
  header: 'Invoice',
  cell: row => (
    <>
      <PatientInvoiceRef number={row.number} open={invoiceLink(shell, { id: row.patientInvoiceId, number: row.number })} />{' '}
      {mark(row) && <Pill>{mark(row)}</Pill>}
    </>
  ),
  // The cell is markup, so the same content is given here as plain text. A change to the words in
  // the cell has to be made here too.
  text: row => joinWithDots(row.number, mark(row)),
  sortValue: row => row.number,
});

/**
 * The tint is spread in only if there is one, so that moneyColumn gets no `tint` key at all
 * otherwise.
 */
const amountColumn = <Row,>(key: string, header: string, paise: (row: Row) => number, tint?: MoneyTint): TableColumn<Row> =>
  moneyColumn({ key, header, paise, width: LEDGER_WIDTHS.amount, ...(tint && { tint }) });

/**
 * Shows and sorts by the same text. It therefore doesn't suit amounts or times, whose order as
 * formatted text can differ from their real order.
 */
const textColumn = <Row,>(
  key: string,
  header: string,
  textOf: (row: Row) => string,
  priority: 1 | 2 | 3 = 1,
): TableColumn<Row> => ({ key, header, cell: textOf, sortValue: textOf, priority });

const patientText = ({ patientName, clientName }: InvoiceRow) => joinWithDots(patientName, clientName);

export const invoiceColumns = (shell: ShellLink | undefined): TableColumn<InvoiceRow>[] => [
  invoiceColumn(shell),
  {
    key: 'patient',
    header: 'Patient',
    wrap: true,
    cell: row => (
      <>
        {patientText(row)} {row.credit && <Pill tone="info">Credit</Pill>}
      </>
    ),
    // Repeats the “Credit” pill of the cell in words, after the same patient text.
    text: row => patientText(row) + (row.credit ? ' · Credit' : ''),
    // Sorts by the patient's name alone, although the cell shows the client's name as well.
    sortValue: row => row.patientName,
  },
  textColumn('tests', 'Tests', row => row.items.join(', '), 2),
  amountColumn('net', 'Net', row => row.netPaise),
  amountColumn('received', 'Received', row => row.receivedPaise, 'in'),
  amountColumn('pending', 'Pending', row => row.pendingPaise, OWED),
  textColumn('staff', 'Staff', row => row.staffName, 3),
];

/**
 * The columns for payments collected on invoices that were pending. Only a row with
 * `olderPatientInvoice` set gets the “older invoice” pill.
 */
export const laterPaymentColumns = (shell: ShellLink | undefined, timeZone: string): TableColumn<CollectedRow>[] => [
  invoiceColumn(shell, row => row.olderPatientInvoice && 'older invoice'),
  textColumn('patient', 'Patient', row => row.patientName),
  {
    key: 'taken',
    header: 'Taken',
    cell: row => formatWhen(row.takenAt, timeZone),
    // Sorts by the raw time, not by the formatted text of the cell.
    sortValue: row => row.takenAt,
    priority: 2,
  },
  amountColumn('cash', 'Cash', row => row.cashPaise),
  amountColumn('online', 'Online', row => row.digitalPaise),
];

export const cancelledColumns = (shell: ShellLink | undefined): TableColumn<CancelledRow>[] => [
  invoiceColumn(shell),
  textColumn('patient', 'Patient', row => row.patientName),
  textColumn('reason', 'Reason', row => row.reason, 2),
  amountColumn('net', 'Net', row => row.netPaise),
];

/** Each row says that the cash in the drawer was counted, or that some of it was taken out. */
interface DrawerRow {
  /**
   * StatementView uses this as the row key of a table that mixes counts and removals, so an id
   * must not occur in both.
   */
  id: string;
  what: 'Counted' | 'Taken out';
  /**
   * Shown as it stands. Staff ids have to be replaced by names before the rows are built, as
   * replaceStaffIdsByNames does for today's statement.
   */
  by: string;
  at: string;
  note: string | null;
  /**
   * The number behind `amount`, which can't be sorted itself because it is either a text or an
   * element. It is negative for cash taken out.
   */
  sortPaise: number;
  amount: ReactNode;
}

/**
 * Puts all counts before all removals, without merging them by time. A count of 120000 paise where
 * 125000 were expected shows both amounts and sorts as 120000. A removal of 50000 paise is shown
 * and sorted as -50000. The checker of a count isn't carried over.
 */
export const countAndRemovalRows = ({ counts, removals }: Pick<CollectionStatement, 'counts' | 'removals'>): DrawerRow[] => [
  ...counts.map(({ id, countedBy, at, reason, countedPaise, expectedPaise }) => ({
    id,
    what: 'Counted' as const,
    by: countedBy,
    at,
    note: reason,
    sortPaise: countedPaise,
    amount: `${formatRupees(countedPaise)} of ${formatRupees(expectedPaise)}`,
  })),
  ...removals.map(({ id, removedBy, at, note, amountPaise }) => ({
    id,
    what: 'Taken out' as const,
    by: removedBy,
    at,
    note,
    sortPaise: -amountPaise,
    amount: <Amount signed paise={-amountPaise} format={formatRupees} />,
  })),
];

/**
 * A missing note is shown as a dash but sorts as empty text, so that rows without a note stay
 * together.
 */
export const countAndRemovalColumns = (timeZone: string): TableColumn<DrawerRow>[] => [
  textColumn('what', 'What', row => row.what),
  textColumn('by', 'By', row => row.by),
  { key: 'when', header: 'When', cell: row => formatWhen(row.at, timeZone), sortValue: row => row.at },
  { key: 'note', header: 'Note', cell: row => row.note ?? '–', sortValue: row => row.note ?? '', priority: 2 },
  { key: 'amount', header: 'Amount', align: 'end', cell: row => row.amount, sortValue: row => row.sortPaise },
];
