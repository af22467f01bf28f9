import type { WorkInvoiceLine } from '@orvane/application';
import { localParts } from '@orvane/domain';
import { Pill, type TableColumn } from '@orvane/ui-kit';
import { shortDateText } from '../../common/date-texts.ts';
import { formatRupees } from '../../common/money-text.ts';
import { PatientInvoiceRef } from '../../common/patient-invoice-ref.tsx';
import { wholeDay } from '../../common/time-text.ts';
import { moneyTag, resultTag, type VisitStanding, type VisitTag, visitStanding } from './visit-words.ts';

type Column = TableColumn<WorkInvoiceLine>;

/** As in "11 Mar 2026". */
export const placedDay = (instant: string, timeZone: string): string => wholeDay(localParts(instant, timeZone));

/** As in "22 Nov", with the year for a visit of another one. */
export const shortPlacedDay = shortDateText;

export type InvoiceCell = {
  isOpen: (visit: WorkInvoiceLine) => boolean;
  onToggle: (visit: WorkInvoiceLine) => void;
  /** Opens the invoice itself, where that can be done. */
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
          className="-m-1 p-1 text-muted hover:text-ink"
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
  cell: ({ tests }) => tests.map(({ shortCode }) => shortCode).join(' '),
};

const LOOKS: Record<VisitStanding['look'], string> = { quiet: 'text-muted', flagged: 'font-bold text-warn', ok: 'text-ok' };

/** For a patient's reports. */
export const reportColumns = (invoice: InvoiceCell, timeZone: string): readonly Column[] => [
  invoiceColumn(invoice),
  { key: 'day', header: 'Day', width: '7rem', cell: ({ placedAt }) => placedDay(placedAt, timeZone) },
  TESTS,
  {
    key: 'results',
    header: 'Results',
    width: '13rem',
    cell(visit) {
      const { words, look } = visitStanding(visit);
      return <span className={LOOKS[look]}>{words}</span>;
    },
  },
];

/** A long client's name is cut at its end, inside the pill. */
const tag = ({ text, tone }: VisitTag) => (
  <span className="flex **:data-pill:min-w-0 **:data-pill:truncate">
    <Pill tone={tone}>{text}</Pill>
  </span>
);

/** For a patient's visits at the front desk: shares, since the pane is narrow on some screens and wide on others. */
export const visitColumns = (invoice: InvoiceCell, timeZone: string): readonly Column[] => [
  { ...invoiceColumn(invoice), width: '15.5%' },
  { key: 'day', header: 'Day', width: '17%', cell: ({ placedAt }) => shortPlacedDay(placedAt, timeZone) },
  { ...TESTS, wrap: true },
  { key: 'results', header: 'Results', width: '24%', cell: visit => tag(resultTag(visit)) },
  { key: 'money', header: 'Money', width: '17%', text: visit => moneyTag(visit).text, cell: visit => tag(moneyTag(visit)) },
  {
    key: 'total',
    header: 'Total',
    width: '12.5%',
    align: 'end',
    cell: ({ items }) => formatRupees(items.reduce((sum, { pricePaise }) => sum + pricePaise, 0)),
  },
];
