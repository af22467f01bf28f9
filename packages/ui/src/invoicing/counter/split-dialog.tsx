import type { InvoicingSetup } from '@orvane/contracts';
import { Button, FormDialog, SelectField, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { formatRupees } from '../../words/money-text.ts';
import { visibleModes } from '../payment-modes.ts';
import { REPLACED_BY_TYPING_PROPS } from '../replaced-by-typing.ts';
import { addPayment, followTotal, isUnreadable, type PaymentLine, sumPayments, UNREADABLE_PAYMENT } from './payment-lines.ts';

type SplitDialogProps = {
  setup: Pick<InvoicingSetup, 'paymentModes'>;
  payments: readonly PaymentLine[];
  /** The invoice's total, or null while the price isn't known. */
  totalPaise: number | null;
  onApply: (payments: readonly PaymentLine[]) => void;
  onClose: () => void;
};

/** A dialog for paying one invoice with several payment modes, such as cash and card. */
export function SplitDialog({ setup, payments, totalPaise, onApply, onClose }: SplitDialogProps) {
  const [lines, setLines] = useState(() => (payments.length > 1 ? payments : addPayment(payments, setup)));
  const [problem, setProblem] = useState<string | null>(null);
  const shown = followTotal(lines, totalPaise);
  const paying = sumPayments(shown);
  const modes = visibleModes(setup).map(({ code, name }) => ({ value: code, label: name }));
  const change = (at: number, change: Partial<PaymentLine>) =>
    setLines(shown.map((line, index) => (index === at ? { ...line, ...change } : line)));

  function apply() {
    if (shown.some(isUnreadable)) return setProblem(UNREADABLE_PAYMENT);
    if (totalPaise !== null && paying > totalPaise) {
      return setProblem(`The payments come to ${formatRupees(paying)}, more than the total of ${formatRupees(totalPaise)}.`);
    }
    onApply(shown);
    onClose();
  }

  const rows = shown.map((line, index) => {
    const name = `Payment ${index + 1}`;
    return {
      mode: (
        <div key={`${name} mode`} className="col-start-1">
          <SelectField
            label={`${name} mode`}
            value={line.modeCode}
            options={modes}
            onChange={modeCode => change(index, { modeCode })}
          />
        </div>
      ),
      amount: (
        <div key={`${name} amount`} className="col-start-2">
          <TextField
            label={`${name} amount`}
            inputMode="decimal"
            value={line.amount}
            onChange={event => change(index, { amount: event.target.value, amountEdited: true })}
            {...REPLACED_BY_TYPING_PROPS}
            data-autofocus={index === 0 ? '' : undefined}
            // A newly added payment gets the focus. When the dialog opens, `data-autofocus` gives it to the first payment.
            autoFocus
          />
        </div>
      ),
      remove: shown.length > 1 && (
        <Button
          key={`Remove ${name}`}
          variant="text"
          className="col-start-3"
          // Users count the Tab stops, and would remove a payment by accident. With the keyboard, they can delete its amount
          // instead.
          tabIndex={-1}
          aria-label={`Remove payment ${index + 1}`}
          onClick={event => {
            setLines(shown.filter((_, other) => other !== index));
            // The clicked button may be removed together with its payment, so the focus moves to the first amount.
            event.currentTarget.form?.querySelector('input')?.focus();
          }}
        >
          Remove
        </Button>
      ),
    };
  });
  const [first, ...others] = rows;
  return (
    <FormDialog open width="md" title="Split payment" confirmLabel="Apply" problem={problem} onConfirm={apply} onCancel={onClose}>
      {/* Each payment is a row, but Tab leads from one amount to the next. So the fields are in the order of the Tab stops, and
          `grid-flow-dense` places each of them in its row. */}
      <div className="grid grid-flow-dense grid-cols-[minmax(0,1fr)_minmax(0,1fr)_5rem] items-end gap-3">
        {first?.mode}
        {rows.map(({ amount }) => amount)}
        {others.map(({ mode }) => mode)}
        {rows.map(({ remove }) => remove)}
      </div>
      <div className="flex items-center justify-between gap-3">
        <Button size="sm" disabled={modes.length === 0} onClick={() => setLines(addPayment(shown, setup))}>
          Add payment
        </Button>
        <span>
          Paying now <span className="font-mono font-semibold tabular-nums">{formatRupees(paying)}</span>
        </span>
      </div>
    </FormDialog>
  );
}
