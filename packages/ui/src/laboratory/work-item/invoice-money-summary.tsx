/*
 * Shows an invoice's money in three blocks: how the item prices lead to the total, each payment
 * and refund, and what is paid and due. The item prices come from the work line, while the other
 * amounts come from the state and records of the invoice view. Amounts stay in paise until they
 * are formatted for display.
 */
import type { PatientInvoiceView, WorkInvoiceLine } from '@orvane/application';
import { Loading, Notice, SECTION_TITLE } from '@orvane/ui-kit';
import { formatMinusRupees } from '../../invoicing/money-page/invoice-money.ts';
import { AmountLine, Lines } from '../../invoicing/money-page/money-lines.tsx';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import { isPatientPaymentDue } from './money-step.ts';

/**
 * The amount has no sign of its own for a refund: the refund flag decides whether it is shown with
 * a minus. The rows in invoice-payments.tsx carry a negative amount instead.
 */
type MoneyMove = { id: string; refund: boolean; mode: string; at: string; paise: number };

/** Returns the payments and refunds, oldest first. */
function moneyMoves({ records }: PatientInvoiceView): MoneyMove[] {
  // Nothing is sorted here, so the order is that of the view's records.
  return records.flatMap(record => {
    // An empty array drops the record from the result, so cancellations and discount decisions
    // don't appear under "Paid by".
    if (record.type !== 'PatientPaymentTaken' && record.type !== 'PatientRefundGiven') return [];
    const { id, modeCode, occurredAt, amountPaise } = record;
    // Raises the first letter for display, so "cash" becomes "Cash". An empty code stays empty.
    const mode = modeCode.charAt(0).toUpperCase() + modeCode.slice(1);
    return [{ id, refund: record.type === 'PatientRefundGiven', mode, at: occurredAt, paise: amountPaise }];
  });
}

type DeskTillProps = {
  line: Pick<WorkInvoiceLine, 'items' | 'clientName'>;
  view: PatientInvoiceView | null;
  problem: string | null;
  timeZone: string;
};

/** An invoice's money in brief: its total, what was paid and how, and what is due. */
export function InvoiceMoneySummary({ line: { items, clientName }, view, problem, timeZone }: DeskTillProps) {
  // Without a view, a problem takes the place of the loading sign. Once there is a view, a problem
  // is shown above the figures, which stay visible.
  if (!view) return problem ? <Notice tone="problem">{problem}</Notice> : <Loading from="computer" />;
  const { totalPaise, paidPaise, refundDuePaise, balanceDuePaise, clientPays } = view.state;
  // The difference from the total becomes a single line. Items of 50000 paise with a total of
  // 45000 show minus ₹50, a total of 52000 shows plus ₹20, and equal sums leave the line out.
  const itemsPaise = items.reduce((sum, { pricePaise }) => sum + pricePaise, 0);
  const moves = moneyMoves(view);
  return (
    <>
      {problem && <Notice tone="problem">{problem}</Notice>}
      <Lines label="Totals">
        <AmountLine label="Tests">{formatRupees(itemsPaise)}</AmountLine>
        {totalPaise !== itemsPaise && (
          <AmountLine label="Discount, charges and tax">
            {totalPaise < itemsPaise ? formatMinusRupees(itemsPaise - totalPaise) : `+${formatRupees(totalPaise - itemsPaise)}`}
          </AmountLine>
        )}
        <AmountLine label="Total" large>
          {formatRupees(totalPaise)}
        </AmountLine>
      </Lines>
      <div className="grid gap-1.5">
        <h3 className={SECTION_TITLE}>Paid by</h3>
        {moves.length === 0 ? (
          <p className="text-muted">{clientPays ? `${clientName ?? 'The client'} pays this invoice.` : 'Nothing paid yet.'}</p>
        ) : (
          <Lines label="Paid by">
            {moves.map(({ id, refund, mode, at, paise }) => (
              <AmountLine key={id} label={joinWithDots(refund && 'Refund', mode, formatWhen(at, timeZone))}>
                {refund ? formatMinusRupees(paise) : formatRupees(paise)}
              </AmountLine>
            ))}
          </Lines>
        )}
      </div>
      <Lines label="Paid and due">
        <AmountLine label="Paid">{formatRupees(paidPaise)}</AmountLine>
        {refundDuePaise > 0 ? (
          <AmountLine label="Refund due">{formatRupees(refundDuePaise)}</AmountLine>
        ) : (
          <AmountLine label="Balance due" warn={isPatientPaymentDue(view.state)}>
            {formatRupees(balanceDuePaise)}
          </AmountLine>
        )}
      </Lines>
    </>
  );
}
