/*
 * Lays out an invoice's money from top to bottom: notices, totals, what has been paid, history,
 * and a footer with the actions. The figures and the flags that decide which buttons appear arrive
 * ready in `money`, so nothing is calculated here. A button for payment, refund or cancellation
 * only calls `begin` with the step, and the caller opens the dialog. Printing and sending come
 * from `documents`, which may be null.
 */
import { Button, KeyBar, MainActions, mainButton, RowMenu, SECTION_TITLE, sideButton } from '@orvane/ui-kit';
import { KeyCap } from '../../keys/key-cap.tsx';
import { PaperChoice } from '../../printing/paper-choice.tsx';
import { formatRupees } from '../../words/money-text.ts';
import { balanceLabel, formatMinusRupees, type InvoiceMoney, type TotalLine } from './invoice-money.ts';
import { type MoneyFormProps, rareMoneyActions } from './money-form.ts';
import type { HistoryLine } from './money-history.ts';
import { TAKE_PATIENT_PAYMENT_KEY } from './money-keys.ts';
import { AmountLine, Lines } from './money-lines.tsx';
import { MoneyNotices } from './money-notices.tsx';

/**
 * One constant feeds the key cap, `aria-keyshortcuts` and the key bar, so the three can't
 * disagree. The column only displays the key and doesn't listen for it.
 */
const PAY_KEY = TAKE_PATIENT_PAYMENT_KEY.toUpperCase();

/** The money of an invoice in a narrow column, beside the progress of its tests. */
export function MoneyColumn({ view, money, history, documents, begin, above, place, ...notices }: MoneyFormProps) {
  // Holds a refund only while it isn't the next step. Once `refundFirst` is true, the main button
  // below offers it, and the menu leaves it out so that it doesn't appear twice.
  const more = rareMoneyActions({ money, begin });
  // With null `documents`, the defaults leave `print` undefined and `sendItems` empty, so the
  // paper choice, the print button and the send menu all disappear. Only the first of `items`
  // becomes a button.
  const { items: [print] = [], sendItems = [], paper, isMaking = false } = documents ?? {};
  // The section needs `tabIndex={-1}` to take the focus from code through `place`; it doesn't
  // become a stop for the Tab key. Unlike `totalLines`, the totals here keep their rows for
  // discount, service charge and tax when the amount is zero, and pass null as the value. A
  // refused discount therefore still shows its label.
  return (
    <section
      ref={place}
      tabIndex={-1}
      aria-label={`Money on invoice ${view.patientInvoice.number}`}
      className="flex min-h-full flex-col gap-4 outline-none"
    >
      {above}
      <MoneyNotices
        {...notices}
        money={money}
        pending="The discount is waiting for approval, so the balance is provisional."
        refused="The discount was refused, so the balance rose by"
      />
      <Lines label="Totals">
        <AmountLine label="Gross">{formatRupees(money.grossPaise)}</AmountLine>
        <AmountLine label={money.hasDiscount ? money.discountLabel : 'Discount'}>
          {money.discountPaise > 0 ? formatMinusRupees(money.discountPaise) : null}
        </AmountLine>
        <AmountLine label="Service charge">
          {money.serviceChargePaise > 0 ? formatRupees(money.serviceChargePaise) : null}
        </AmountLine>
        <AmountLine label="Tax">{money.taxPaise > 0 ? formatRupees(money.taxPaise) : null}</AmountLine>
        <AmountLine label="Total" large>
          {formatRupees(money.totalPaise)}
        </AmountLine>
      </Lines>
      <Lines label="Paid">
        {paidLines(money).map(({ label, value, warn = false }) => (
          <AmountLine key={label} label={label} warn={warn}>
            {value}
          </AmountLine>
        ))}
      </Lines>
      <History history={history} />
      {/* The buttons stay at the bottom of the visible area while the user scrolls. */}
      <div className="sticky bottom-(--pane-foot,-0.75rem) z-1 -mx-3 mt-auto -mb-3 flex flex-col border-t bg-paper p-3 empty:hidden">
        <MainActions layout="column">
          {money.refundFirst && (
            <Button className={mainButton} onClick={() => begin('refund')}>
              Refund {formatRupees(money.refundDuePaise)}
            </Button>
          )}
          {print && <PaperChoice paper={paper} disabled={isMaking} />}
          {print && (
            <Button className={sideButton} disabled={print.disabled} onClick={print.onSelect}>
              {print.label}
            </Button>
          )}
          {money.payable && (
            <Button className={mainButton} aria-keyshortcuts={PAY_KEY} onClick={() => begin('pay')}>
              Take {formatRupees(money.balanceDuePaise)} <KeyCap>{PAY_KEY}</KeyCap>
            </Button>
          )}
        </MainActions>
        {(sendItems.length > 0 || more.length > 0) && (
          <div className="mt-3 grid grid-flow-col auto-cols-fr gap-2">
            {sendItems.length > 0 && <RowMenu block label="Send invoice" text="Send invoice" items={sendItems} />}
            {more.length > 0 && <RowMenu block label="More actions" text="More" items={more} />}
          </div>
        )}
      </div>
      <KeyBar label="Invoice keys" keys={money.payable ? [{ key: PAY_KEY, text: 'Take payment' }] : []} />
    </section>
  );
}

/**
 * Builds the rows under "Paid". The labels serve as React keys, so they must differ within one
 * result. Unlike `totalLines`, money owed to the patient has a label of its own and no minus sign:
 * ₹350 paid, then cancelled, with ₹100 refunded gives "Refund due" ₹250.
 */
function paidLines(money: InvoiceMoney): TotalLine[] {
  const { client, paidPaise, refundedPaise, refundDuePaise, balanceDuePaise, cancelled } = money;
  // When a client pays, the patient has no balance at the counter, so the client's name replaces
  // all the other rows.
  if (client !== null) return [{ label: 'Account', value: client }];
  // The last row is either the refund due or the balance, not both. A balance of ₹0 is shown
  // without a warning, for example when the invoice is fully paid.
  return [
    { label: 'Paid', value: formatRupees(paidPaise) },
    ...(refundedPaise > 0 ? [{ label: 'Refunded', value: formatRupees(refundedPaise) }] : []),
    refundDuePaise > 0
      ? { label: 'Refund due', value: formatRupees(refundDuePaise), warn: true }
      : { label: balanceLabel(money), value: formatRupees(balanceDuePaise), warn: balanceDuePaise > 0 && !cancelled },
  ];
}

/**
 * Shows the lines in the order in which they arrive, so sorting is up to the caller. Each `id`
 * must be unique, because it is the React key.
 */
function History({ history }: { history: readonly HistoryLine[] }) {
  // `wrap-anywhere` lets a long unbroken text, such as a typed reason, wrap instead of widening
  // the narrow column.
  return (
    <div>
      <h3 className={`${SECTION_TITLE} mb-1.5`}>History</h3>
      <ul aria-label="History" className="grid gap-2">
        {history.map(({ id, what, when, by }) => (
          <li key={id}>
            <p className="wrap-anywhere">{what}</p>
            <p className="text-small text-muted">
              {when} · {by}
            </p>
          </li>
        ))}
      </ul>
    </div>
  );
}
