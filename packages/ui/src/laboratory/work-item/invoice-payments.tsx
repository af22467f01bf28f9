/*
 * Reads one invoice through usePatientInvoice and shows its money: the totals, a table of its
 * records and a button for the next step. wordsOf turns each record into words and a signed
 * amount, and InvoicePayments adds the id, the time and the staff name to make a table row. The
 * hint, the button and MoneyFacts all use the state of the same view, so they can't disagree about
 * what is due. The problem and the view are tested separately, so both may be on screen at once.
 */
import type { PatientInvoiceView } from '@orvane/application';
import { ownValue } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Amount, Button, DataTable, Fact, Facts, Hint, Loading, Notice, Section, type TableColumn } from '@orvane/ui-kit';
import { usePatientInvoice } from '../../invoicing/money-page/use-patient-invoice.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import { isPatientPaymentDue, type MoneyState, moneyStep, READING_PROBLEMS } from './money-step.ts';

type MoneyRecord = PatientInvoiceView['records'][number];

/**
 * The keys must be in lower case, because modeName lowers a code before it looks it up.
 */
const MODES: Readonly<Record<string, string>> = { cash: 'Cash', upi: 'UPI', card: 'Card', cheque: 'Cheque' };

/**
 * "UPI" and "upi" both give "UPI". A code that isn't in the table is shown as it was recorded,
 * with its own capitals.
 */
const modeName = (code: string): string => ownValue(MODES, code.toLowerCase()) ?? code;

type MoneyWords = {
  what: string;
  mode: string;
  /** The amount in paise, which is negative for a refund. Null for a record without an amount. */
  paise: number | null;
};

/**
 * There is no default case, so under strict null checks a new record type without words here is a
 * compile error instead of an empty row.
 */
function wordsOf(record: MoneyRecord): MoneyWords {
  switch (record.type) {
    case 'PatientPaymentTaken':
      return { what: 'Payment', mode: modeName(record.modeCode), paise: record.amountPaise };
    case 'PatientRefundGiven':
      // The record holds the refund as a positive amount and the sign is added here: 5000 paise
      // given back becomes -5000.
      return { what: `Refund — ${record.reason}`, mode: modeName(record.modeCode), paise: -record.amountPaise };
    case 'PatientInvoiceCancelled':
      return { what: `Cancelled — ${record.reason}`, mode: '', paise: null };
    case 'PatientInvoiceDiscountDecided':
      // Every decision other than "approved" is worded as a refusal.
      return { what: record.decision === 'approved' ? 'Discount approved' : 'Discount refused', mode: '', paise: null };
  }
}

/**
 * The time is already text in the lab's time zone, so rows can't be put in order by it. They keep
 * the order of the view's records.
 */
type MoneyRow = MoneyWords & { id: string; when: string; by: string };

const COLUMNS: readonly TableColumn<MoneyRow>[] = [
  {
    key: 'when',
    header: 'When',
    width: '11rem',
    // The tooltip also names the staff member, whose column is hidden in a narrow pane.
    text: ({ when, by }) => joinWithDots(when, by),
    cell: ({ when }) => when,
  },
  { key: 'what', header: 'What', wrap: true, cell: ({ what }) => what },
  { key: 'mode', header: 'Mode', width: '5rem', cell: ({ mode }) => mode },
  {
    key: 'amount',
    header: 'Amount',
    width: '7rem',
    align: 'end',
    // Compared with null, not tested for truth, so that an amount of 0 would still be shown. A
    // record without an amount leaves the cell empty.
    cell: ({ paise }) => paise !== null && <Amount paise={paise} format={formatRupees} />,
  },
  { key: 'by', header: 'By', width: '9rem', priority: 2, cell: ({ by }) => by },
];

type InvoicePaymentsProps = {
  api: Pick<Bridge, 'getPatientInvoice'>;
  patientInvoiceId: string;
  /** The lab's time zone. */
  timeZone: string;
  /** The payments are read again whenever this value changes. */
  version: unknown;
  /** Opens the page for this invoice's payments. */
  onPayments?: (() => void) | undefined;
};

/** Shows what is paid and due on an invoice, and the history of its payments. */
export function InvoicePayments({ api, patientInvoiceId, timeZone, version, onPayments }: InvoicePaymentsProps) {
  const { view, problem } = usePatientInvoice(api, patientInvoiceId, { version, words: READING_PROBLEMS });
  // Needs both a view and a callback, so there is no button while the invoice is being read or
  // where the user can't open its payments.
  const step = view && onPayments ? moneyStep(view.state) : null;
  // Undefined until there is a view, which keeps the table and its "No payment yet." text off the
  // screen while the invoice is loading. Cancellations and discount decisions are rows too, so the
  // table can have content without any payment. A staff id without a known name gives an empty
  // text.
  const rows = view?.records.map(record => ({
    ...wordsOf(record),
    id: record.id,
    when: formatWhen(record.occurredAt, timeZone),
    by: view.staffNames[record.staffId] ?? '',
  }));
  return (
    <Section
      title="Money"
      hint={
        view &&
        view.state.refundDuePaise > 0 && (
          <Hint label="Refund due">
            The patient paid more than the invoice total, for example after a test was removed or a payment was entered twice.
            Give the extra back from the invoice. The refund is recorded with how it was paid and why.
          </Hint>
        )
      }
      actions={
        step && (
          <Button size="sm" variant={step.isMain ? 'primary' : 'default'} onClick={onPayments}>
            {step.label}
          </Button>
        )
      }
    >
      <div className="grid gap-3">
        {problem && <Notice tone="problem">{problem}</Notice>}
        {!view && !problem && <Loading from="computer" />}
        {view && <MoneyFacts state={view.state} />}
        {rows && (
          <DataTable
            label="Payments and refunds"
            columns={COLUMNS}
            rows={rows}
            rowKey={({ id }) => id}
            pageSize={0}
            fill={false}
            empty={view?.state.clientPays ? 'The client pays this invoice.' : 'No payment yet.'}
          />
        )}
      </div>
    </Section>
  );
}

/**
 * Shows either the refund due or the balance due, never both, and the refund wins. With a total of
 * 35000 paise and 70000 paid, a refund due of 35000 reads "₹350 paid over the total". The warning
 * colour of the balance follows isPatientPaymentDue, not the balance by itself.
 */
function MoneyFacts({ state }: { state: MoneyState }) {
  const { totalPaise, paidPaise, refundedPaise, refundDuePaise, balanceDuePaise } = state;
  const due = formatRupees(balanceDuePaise);
  return (
    <Facts label="Money">
      <Fact label="Total" value={<b>{formatRupees(totalPaise)}</b>} />
      <Fact label="Paid" value={formatRupees(paidPaise)} />
      <Fact label="Refunded" value={refundedPaise > 0 && formatRupees(refundedPaise)} />
      {refundDuePaise > 0 ? (
        <Fact label="Refund due" value={<b className="text-warn">{formatRupees(refundDuePaise)} paid over the total</b>} />
      ) : (
        <Fact label="Due" value={isPatientPaymentDue(state) ? <b className="text-warn">{due}</b> : due} />
      )}
    </Facts>
  );
}
