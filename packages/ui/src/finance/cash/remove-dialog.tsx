import { REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useChange } from '../../records/use-change.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { formatRupees, parseRupees } from '../../words/money-text.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';

export type RemoveDialogProps = {
  api: Pick<Bridge, 'removeCash'>;
  shell: Pick<ShellLink, 'reportDraft'>;
  /** The cash expected in this computer's drawer, even if the page shows the ledger of another drawer. */
  expectedPaise: number;
  onRemoved: (amountPaise: number) => void;
  onClose: () => void;
};

/**
 * The dialog for taking cash out of the cash drawer, such as for the bank. The amount may be higher than the cash expected in the
 * drawer.
 */
export function RemoveDialog({ api, shell, expectedPaise, onRemoved, onClose }: RemoveDialogProps) {
  const [amount, setAmount] = useState('');
  const [note, setNote] = useState('');
  const { run, problem, setProblem } = useChange(null, CASH_PROBLEMS);
  useDraft(shell.reportDraft, amount !== '' || note !== '');

  async function remove() {
    const amountPaise = parseRupees(amount);
    if (!amountPaise) return setProblem(CASH_PROBLEMS.INVALID_AMOUNT);
    await run(async () => {
      await api.removeCash(amountPaise, note.trim() || null);
      onRemoved(amountPaise);
    });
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
