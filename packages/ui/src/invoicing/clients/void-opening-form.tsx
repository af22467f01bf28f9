/*
 * Asks for a reason and then voids one opening balance through the API it is given. The typed
 * reason and the state from useChange drive a single dialog: confirming checks the reason, waits
 * for the request and then calls onDone, while cancelling just calls onClose.
 */
import { REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useChange } from '../../records/use-change.ts';
import { formatRupees } from '../../words/money-text.ts';
import { CLIENT_PROBLEMS, dayText } from './client-text.ts';
import type { OpeningLine } from './ledger-rows.ts';

type VoidOpeningFormProps = {
  api: Pick<Bridge, 'voidClientOpeningBalance'>;
  opening: Pick<OpeningLine, 'id' | 'amountPaise' | 'asOf' | 'note'>;
  onDone: () => void;
  onClose: () => void;
};

/** Voids an opening balance. It stays in the ledger, marked as voided, with the reason. */
export function VoidOpeningForm({ api, opening, onDone, onClose }: VoidOpeningFormProps) {
  const [reason, setReason] = useState('');
  const { run, busy, problem, setProblem } = useChange(null, CLIENT_PROBLEMS);
  const { id, amountPaise, asOf, note } = opening;

  const takeBack = () =>
    run(async () => {
      // The trimmed text is both checked and sent, so a reason made of spaces counts as empty and
      // ends here with a message, before any request.
      const given = reason.trim();
      if (given === '') return setProblem('Give the reason for voiding it.');
      await api.voidClientOpeningBalance(id, given);
      // Reached only once the request has succeeded. If it rejects, the await throws and onDone is
      // skipped.
      onDone();
    });

  return (
    <FormDialog
      open
      title="Void this opening balance?"
      confirmLabel={busy ? 'Voiding…' : 'Void opening balance'}
      onConfirm={takeBack}
      onCancel={onClose}
      busy={busy}
      problem={problem}
    >
      <p>
        {formatRupees(amountPaise)} owed as of {dayText(asOf)}
        {note && ` · ${note}`}
      </p>
      <TextField
        label="Reason for voiding"
        value={reason}
        maxLength={REASON_MAX}
        data-autofocus=""
        onChange={event => setReason(event.target.value)}
      />
    </FormDialog>
  );
}
