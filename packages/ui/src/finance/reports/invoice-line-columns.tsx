// Table columns shared by the lists of discounts, refunds and cancellations.
import type { DiscountsAndRefunds } from '@orvane/contracts';
import type { TableColumn, TableLoading } from '@orvane/ui-kit';
import { invoiceLink, PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { count } from '../../words/count.ts';
import { dayName } from '../day-name.ts';
import type { Report } from '../use-report.ts';
import type { ReportProps } from './report-props.ts';
import { TwoLines } from './two-lines.tsx';

/** Properties of the "Discounts" and "Refunds and cancellations" tabs, which show parts of one report. */
export type DiscountsRefundsTabProps = Omit<ReportProps, 'loggedInOffline'> & {
  report: Report<DiscountsAndRefunds>;
  loading: TableLoading;
};

/**
 * The least that a line needs for these columns. They are generic over it, so lists with different
 * line types can share them and add columns of their own.
 */
interface InvoiceLine {
  patientInvoiceId: string;
  number: string;
  day: string;
  patientName: string;
  items: readonly string[];
}

/**
 * The cell shows the day, but rows sort by the instant that the caller picks, so lines of the same
 * day stay in order of time. The instant must be text that Date.parse can read; otherwise the sort
 * value is NaN.
 */
export const dayColumn = <Line extends InvoiceLine>(instantOf: (line: Line) => string): TableColumn<Line> => ({
  key: 'day',
  header: 'Day',
  width: '6rem',
  cell: ({ day }) => dayName(day),
  sortValue: line => Date.parse(instantOf(line)),
});

export const invoiceColumn = <Line extends InvoiceLine>(shell: ShellLink): TableColumn<Line> => ({
  key: 'invoice',
  header: 'Invoice',
  width: '5.5rem',
  cell: ({ patientInvoiceId: id, number }) => <PatientInvoiceRef number={number} open={invoiceLink(shell, { id, number })} />,
  text: ({ number }) => number,
  sortValue: ({ number }) => number,
});

/**
 * Up to this many tests are listed by name under the patient. With four, the line reads "4 tests"
 * instead, which keeps the row short.
 */
const MOST_NAMED = 3;

export const patientColumn = <Line extends InvoiceLine>(): TableColumn<Line> => ({
  key: 'patient',
  header: 'Patient',
  cell: ({ patientName, items }) => (
    <TwoLines under={items.length > MOST_NAMED ? count(items.length, 'test', 'tests') : items.join(', ')}>{patientName}</TwoLines>
  ),
  text: ({ patientName }) => patientName,
  sortValue: ({ patientName }) => patientName,
});
