/*
 * Lets the user edit a discount for a new invoice in a form of its own. The form works on a copy
 * of the draft it is given, so the caller learns of no change until the user confirms. Confirming
 * runs the copy through readDiscount: a problem is shown and the form stays open, otherwise the
 * draft goes to onApply and then the form closes. Cancelling calls onClose alone, which drops the
 * copy.
 */
import type { InvoicingSetup } from '@orvane/contracts';
import { REASON_MAX } from '@orvane/domain';
import { ChoiceGroup, FormDialog, Hint, SelectField, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { REPLACED_BY_TYPING_PROPS } from '../replaced-by-typing.ts';
import { isShown } from './counter-form.ts';
import { DISCOUNT_KINDS, type DiscountDraft, NO_REASON, readDiscount } from './discount.ts';

type DiscountDialogProps = {
  setup: Pick<InvoicingSetup, 'patientInvoiceDiscountReasons'>;
  discount: DiscountDraft;
  /**
   * Receives the draft as text, not the parsed discount, so the caller has to run readDiscount
   * again to get basis points or paise.
   */
  onApply: (discount: DiscountDraft) => void;
  onClose: () => void;
};

export function DiscountDialog({ setup, discount, onApply, onClose }: DiscountDialogProps) {
  // The prop is only the starting value. A different discount passed in while the form stays
  // mounted doesn't replace what the user has typed.
  const [typed, setTyped] = useState(discount);
  const [problem, setProblem] = useState<string | null>(null);
  // Merges into the draft of the current render, so two calls in one event would keep only the
  // second change. Pass both fields in one call instead.
  const set = (change: Partial<DiscountDraft>) => setTyped({ ...typed, ...change });
  const reasons = setup.patientInvoiceDiscountReasons.filter(isShown);
  function apply() {
    const read = readDiscount(typed);
    // An empty box is no problem for readDiscount, so applying it hands over a draft without a
    // discount. That is how a discount set earlier can be removed.
    if (read.problem !== null) return setProblem(read.problem);
    onApply({ ...typed, value: typed.value.trim() });
    onClose();
  }
  return (
    <FormDialog open title="Add discount" confirmLabel="Apply" problem={problem} onConfirm={apply} onCancel={onClose}>
      <TextField
        label="Discount"
        inputMode="decimal"
        placeholder={typed.kind === 'percent' ? 'Such as 10' : 'Such as 20'}
        value={typed.value}
        onChange={event => set({ value: event.target.value })}
        {...REPLACED_BY_TYPING_PROPS}
        data-autofocus=""
      />
      <p className="flex items-center gap-1.5 text-small text-muted">
        Over your limit?
        <Hint label="Discount limit">
          If the discount is more than you may give, it is saved but must be approved (on Approvals). Until then the balance may
          change. If it is refused, the full price is due.
        </Hint>
      </p>
      <ChoiceGroup legend="Discount in" value={typed.kind} options={DISCOUNT_KINDS} onChange={kind => set({ kind })} />
      {reasons.length > 0 && (
        <SelectField
          label="Discount reason"
          value={typed.reasonCode}
          options={[
            { value: NO_REASON, label: 'No reason given' },
            ...reasons.map(({ code, name }) => ({ value: code, label: name })),
          ]}
          onChange={reasonCode => set({ reasonCode })}
        />
      )}
      <TextField
        label="Discount note"
        maxLength={REASON_MAX}
        value={typed.note}
        onChange={event => set({ note: event.target.value })}
      />
    </FormDialog>
  );
}
