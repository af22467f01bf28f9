/*
 * Keeps the typed service charge in local state and hands it to the caller through onApply only
 * when it is empty or readable as rupees. Cancelling calls onClose alone, so the caller never gets
 * the typed text.
 */
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { formatRupees, parseRupees } from '../../words/money-text.ts';
import { REPLACED_BY_TYPING_PROPS } from '../replaced-by-typing.ts';
import { UNREADABLE_CHARGE } from './counter-form.ts';

type ServiceChargeDialogProps = {
  serviceCharge: string;
  defaultPaise: number;
  onApply: (serviceCharge: string) => void;
  onClose: () => void;
};

export function ServiceChargeDialog({ serviceCharge, defaultPaise, onApply, onClose }: ServiceChargeDialogProps) {
  const [typed, setTyped] = useState(serviceCharge);
  const [problem, setProblem] = useState<string | null>(null);
  function apply() {
    const charge = typed.trim();
    // Blank input skips the parsing and is applied as an empty string. The result is compared with
    // null because a parsed 0 would be falsy too. An unreadable charge leaves the dialog open with
    // its text.
    if (charge && parseRupees(charge) === null) return setProblem(UNREADABLE_CHARGE);
    onApply(charge);
    onClose();
  }
  return (
    <FormDialog open title="Change service charge" confirmLabel="Apply" problem={problem} onConfirm={apply} onCancel={onClose}>
      <TextField
        label="Service charge (₹)"
        inputMode="decimal"
        placeholder={`${formatRupees(defaultPaise)} for this channel`}
        value={typed}
        onChange={event => setTyped(event.target.value)}
        {...REPLACED_BY_TYPING_PROPS}
        data-autofocus=""
      />
      <p className="text-small text-muted">Left empty, the channel’s charge applies.</p>
    </FormDialog>
  );
}
