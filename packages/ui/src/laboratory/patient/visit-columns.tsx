import type { WorkInvoiceLine } from '@orvane/application';
import { localParts } from '@orvane/domain';
import { fitCellFontSize, Pill, type TableColumn } from '@orvane/ui-kit';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { shortDateText } from '../../words/date-texts.ts';
import { formatRupees } from '../../words/money-text.ts';
import { dayMonthAndYear } from '../../words/time-text.ts';
import { moneyTag, resultTag, summariseVisitResults, type VisitStanding, type VisitTag } from './visit-words.ts';

type Column = TableColumn<WorkInvoiceLine>;

/** Formats the date of a visit, as in "11 Mar 2026". */
export const placedDay = (instant: string, timeZone: string): string => dayMonthAndYear(localParts(instant, timeZone));

/** Formats the date of a visit as "22 Nov", with the year if it isn't the current one. */
export const shortPlacedDay = shortDateText;

export type InvoiceCell = {
  isOpen: (visit: WorkInvoiceLine) => boolean;
  onToggle: (visit: WorkInvoiceLine) => void;
  /** Opens the invoice of a visit. Undefined on screens that can't open invoices. */
  onOpenInvoice: ((patientInvoiceId: string) => void) | undefined;
};

const invoiceColumn = ({ isOpen, onToggle, onOpenInvoice }: InvoiceCell): Column => ({
  key: 'invoice',
  header: 'Invoice',
  width: '7rem',
  noTitle: true,
  cell(visit) {
    const { patientInvoiceId, number, dayNumber } = visit;
    const open = onOpenInvoice && { name: `Open invoice ${dayNumber}`, onOpen: () => onOpenInvoice(patientInvoiceId) };
    return (
      <span className="flex items-center gap-1.5">
        <button
          type="button"
          aria-expanded={isOpen(visit)}
          aria-label={`${isOpen(visit) ? 'Hide' : 'Show'} ${dayNumber} values`}
          onClick={() => onToggle(visit)}
          className="relative -my-1 -mr-2.25 -ml-2 py-1 pr-2.25 pl-2 text-muted hover:text-ink"
        >
          {isOpen(visit) ? '▾' : '▸'}
        </button>
        <PatientInvoiceRef number={number} dayNumber={dayNumber} open={open} />
      </span>
    );
  },
});

const TESTS: Column = {
  key: 'tests',
  header: 'Tests',
  wrap: true,
  cell: ({ tests }) => tests.map(({ shortCode }) => shortCode).join(' '),
};

const LOOKS: Record<VisitStanding['look'], string> = { quiet: 'text-muted', flagged: 'font-bold text-warn', ok: 'text-ok' };

/** The columns of a patient's list of reports. */
export const reportColumns = (invoice: InvoiceCell, timeZone: string): readonly Column[] => [
  invoiceColumn(invoice),
  { key: 'day', header: 'Day', width: '7rem', cell: ({ placedAt }) => placedDay(placedAt, timeZone) },
  TESTS,
  {
    key: 'results',
    header: 'Results',
    width: '13rem',
    cell(visit) {
      const { words, look } = summariseVisitResults(visit);
      return <span className={LOOKS[look]}>{words}</span>;
    },
  },
];

/** A badge whose text wraps instead of being cut off. Without its last digit, ₹350 would read as ₹35. */
const tag = ({ text, tone }: VisitTag) => (
  <span className="flex **:data-pill:min-w-0 **:data-pill:whitespace-normal">
    <Pill tone={tone}>{text}</Pill>
  </span>
);

const totalText = ({ totalPaise }: WorkInvoiceLine) => formatRupees(totalPaise);

/**
 * The columns of a patient's visits at the front desk. In a narrow pane the columns shrink. In a wide pane the column with the
 * tests gets the remaining width.
 */
export const visitColumns = (invoice: InvoiceCell, timeZone: string): readonly Column[] => [
  { ...invoiceColumn(invoice), width: 'min(14cqi, 6rem)' },
  { key: 'day', header: 'Day', width: '6.25rem', cell: ({ placedAt }) => shortPlacedDay(placedAt, timeZone) },
  TESTS,
  { key: 'results', header: 'Results', width: 'min(23.5cqi, 10rem)', cell: visit => tag(resultTag(visit)) },
  {
    key: 'money',
    header: 'Money',
    width: 'min(18cqi, 9.5rem)',
    text: visit => moneyTag(visit).text,
    cell: visit => tag(moneyTag(visit)),
  },
  {
    key: 'total',
    header: 'Total',
    width: 'min(14.5cqi, 7rem)',
    align: 'end',
    text: totalText,
    cell: visit => <span style={{ fontSize: fitCellFontSize(totalText(visit)) }}>{totalText(visit)}</span>,
  },
];
