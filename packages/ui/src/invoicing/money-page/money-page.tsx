/*
 * Draws the full-width money page of one invoice in parts that a page frame puts together: a
 * heading, the less frequent actions, and a body with notices, items, totals and records. The
 * parts hold no state. What is owed, what may be paid and which notices apply come ready in the
 * money object, and the history comes as finished text. A click only calls begin with the name of
 * a step, and the caller decides whether a dialog opens.
 */
import type { PatientInvoiceItem } from '@orvane/contracts';
import { Button, classes, DataTable, Hint, keyHint, RowMenu, Section, SectionCards, type TableColumn } from '@orvane/ui-kit';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { PaperChoice } from '../../printing/paper-choice.tsx';
import { formatRupees } from '../../words/money-text.ts';
import { type TotalLine, totalLines } from './invoice-money.ts';
import { doctorTitled, invoicePatientNameAndPhone } from './invoice-people.ts';
import { type MoneyFormProps, rareMoneyActions } from './money-form.ts';
import type { HistoryLine } from './money-history.ts';
import { TAKE_PATIENT_PAYMENT_KEY } from './money-keys.ts';
import { MoneyNotices } from './money-notices.tsx';

const ITEM_COLUMNS: readonly TableColumn<PatientInvoiceItem>[] = [
  { key: 'code', header: 'Code', width: '4.5rem', cell: item => item.shortCode },
  {
    key: 'name',
    header: 'Name',
    wrap: true,
    // A routine item shows its bare name. Any other priority is added in brackets, so that it
    // stands out in the list.
    cell: ({ name, priority }) => (priority === 'routine' ? name : `${name} (${priority})`),
  },
  { key: 'price', header: 'Price', align: 'end', width: '5.5rem', cell: item => formatRupees(item.pricePaise) },
];

/**
 * The cells are plain strings because historyOf has already formatted the time, the amount and the
 * staff name.
 */
const RECORD_COLUMNS: readonly TableColumn<HistoryLine>[] = [
  { key: 'when', header: 'When', width: '11.5rem', cell: line => line.when },
  { key: 'what', header: 'What', wrap: true, cell: line => line.what },
  { key: 'by', header: 'By', width: '22%', cell: line => line.by },
];

/** The heading of an invoice's money page: invoice number, patient and doctor. */
export function MoneyHeading({ view: { patientInvoice, ...view }, place }: Pick<MoneyFormProps, 'view' | 'place'>) {
  // Here view is the rest of the view without its invoice, since patientInvoice was taken out in
  // the parameters. The name and phone are used twice below: in the visible heading and in its
  // tooltip, which holds the invoice number as plain text. The negative tabIndex lets code focus
  // the heading while the Tab key skips it.
  const who = invoicePatientNameAndPhone(view);
  const { number, patientInvoiceDoctorName: doctor } = patientInvoice;
  return (
    <div ref={place} tabIndex={-1} className="outline-none">
      <h2 title={`${number} · ${who}`} className="font-title text-title wrap-anywhere">
        <PatientInvoiceRef number={number} /> · {who}
      </h2>
      {doctor && <p className="text-small text-muted">{doctorTitled(doctor)}</p>}
    </div>
  );
}

/**
 * The refund button appears only when the money object puts a refund first. The print and send
 * controls need both documents and at least one item, so a null from the caller hides them. The
 * last menu disappears when no rare action is left, instead of opening empty.
 */
export function InvoiceActionsExceptPayment({ money, documents, begin }: Pick<MoneyFormProps, 'money' | 'documents' | 'begin'>) {
  const more = rareMoneyActions({ money, begin });
  return (
    <>
      {money.refundFirst && (
        <Button size="sm" variant="primary" onClick={() => begin('refund')}>
          Refund {formatRupees(money.refundDuePaise)}
        </Button>
      )}
      {documents && documents.items.length > 0 && (
        <>
          <PaperChoice paper={documents.paper} disabled={documents.isMaking} />
          <RowMenu label="Invoice" text="Invoice" items={documents.items} />
        </>
      )}
      {more.length > 0 && <RowMenu label="More actions" items={more} />}
    </>
  );
}

/**
 * The rest object passes the problem and the cancelling flag on to the notices. Whether the
 * payment button shows depends on money.payable, the same flag that the caller uses for the P
 * shortcut, so the button and the key agree. The hint about a negative balance needs a refund due
 * above zero.
 */
export function InvoiceItemsAndPayments({ view, money, history, begin, above, ...notices }: MoneyFormProps) {
  return (
    <SectionCards>
      <div className="@container grid gap-3">
        {above}
        <MoneyNotices
          {...notices}
          money={money}
          pending="The discount is waiting for approval by the admin, so the balance is provisional."
          refused="The admin rejected the discount, so the balance due rose by"
        />
        <div className="grid items-start gap-3 @xl:grid-cols-[minmax(0,1fr)_15.5rem] @3xl:grid-cols-[minmax(0,1fr)_18rem]">
          <Section title="Tests and packages">
            <DataTable
              label="Tests and packages"
              columns={ITEM_COLUMNS}
              rows={view.patientInvoice.items}
              rowKey={item => item.id}
              pageSize={0}
              fill={false}
              plain
            />
          </Section>
          <Section title="Money" hint={money.refundDuePaise > 0 && <BelowZeroHint />}>
            <dl className="grid gap-1.5">
              {totalLines(money).map(line => (
                <TotalRow key={line.label} {...line} />
              ))}
            </dl>
            {money.payable && (
              <Button variant="primary" className="mt-4 w-full" onClick={() => begin('pay')}>
                {keyHint('Take payment', TAKE_PATIENT_PAYMENT_KEY.toUpperCase())}
              </Button>
            )}
          </Section>
        </div>
        <Section title="Records">
          <DataTable
            label="Records"
            columns={RECORD_COLUMNS}
            rows={history}
            rowKey={line => line.id}
            pageSize={0}
            fill={false}
            plain
          />
        </Section>
      </div>
    </SectionCards>
  );
}

/**
 * Explains to staff how a balance can fall below zero and how to settle it.
 */
function BelowZeroHint() {
  return (
    <Hint label="Balance below zero">
      The patient paid more than the invoice total, for example after a test was removed or a payment was entered twice. Give the
      extra back from the invoice. The refund is recorded with how it was paid and why.
    </Hint>
  );
}

/**
 * Takes one entry of totalLines as its props. The list uses the label as the React key, so two
 * totals of one invoice must not share a label.
 */
export function TotalRow({ label, value, strong = false, warn = false }: TotalLine) {
  return (
    <div className={classes('flex items-baseline justify-between gap-3', strong && 'border-t pt-1.5 font-bold')}>
      <dt className={strong ? '' : 'text-muted'}>{label}</dt>
      <dd
        className={classes(
          'max-w-3/4 shrink-0 text-end wrap-break-word tabular-nums',
          strong && 'text-lead',
          warn && 'text-warn',
        )}
      >
        {value}
      </dd>
    </div>
  );
}
