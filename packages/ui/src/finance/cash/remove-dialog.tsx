import { REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';
import { problemText } from '../../records/office-problems.ts';
import { useDraft } from '../../records/use-draft.ts';
import { formatRupees, parseRupees } from '../../words/money-text.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';

export type RemoveDialogProps = {
  api: Pick<Bridge, 'removeCash'>;
  shell: Pick<ShellLink, 'reportDraft'>;
  /** What this counter's drawer should hold: another counter's ledger may stand behind the dialog. */
  expectedPaise: number;
  onRemoved: (amountPaise: number) => void;
  onClose: () => void;
};

/** Takes cash out of the drawer, to the bank or the owner; it may be more than the drawer should hold. */
export function RemoveDialog({ api, shell, expectedPaise, onRemoved, onClose }: RemoveDialogProps) {
  const [amount, setAmount] = useState('');
  const [note, setNote] = useState('');
  const [problem, setProblem] = useState<string | null>(null);
  useDraft(shell.reportDraft, amount !== '' || note !== '');

  async function remove() {
    const amountPaise = parseRupees(amount);
    if (!amountPaise) return setProblem(CASH_PROBLEMS.INVALID_AMOUNT);
    setProblem(null);
    try {
      await api.removeCash(amountPaise, note.trim() || null);
    } catch (error) {
      return setProblem(problemText(error, CASH_PROBLEMS));
    }
    onRemoved(amountPaise);
  }

  return (
    <FormDialog open title="Take cash out" confirmLabel="Take cash out" onConfirm={remove} onCancel={onClose} problem={problem}>
      <p className="text-small text-muted">This counter’s drawer should hold {formatRupees(expectedPaise)} now.</p>
      <TextField
        label="Take out (₹)"
        inputMode="decimal"
        data-autofocus=""
        value={amount}
        onChange={event => setAmount(event.target.value)}
      />
      <TextField label="Note (optional)" maxLength={REASON_MAX} value={note} onChange={event => setNote(event.target.value)} />
    </FormDialog>
  );
}
