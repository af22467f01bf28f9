import { FormDialog, Hint, showsLaterDay } from '@orvane/ui-kit';
import { useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useChange } from '../../admin/kit/use-change.ts';
import { useDraft } from '../../admin/kit/use-draft.ts';
import { CLIENT_PROBLEMS } from './client-text.ts';
import { EntryFields } from './entry-fields.tsx';
import { readOpening } from './money-entries.ts';
import type { MoneyFormProps } from './payment-form.tsx';

const OLD_BOOKS =
  'Money the client owed before you started using this system. It is added to what they owe, their statements and ageing. It is not counted as a sale.';

type OpeningFormProps = MoneyFormProps & { api: Pick<Bridge, 'recordClientOpeningBalance'> };

/** What a client owed before the lab billed it here. */
export function OpeningForm({ api, client, today, ...on }: OpeningFormProps) {
  // One id for every try of this form, as for a payment.
  const [id] = useState(() => crypto.randomUUID());
  const [entry, setEntry] = useState({ amount: '', day: today, note: '' });
  const { run, busy, problem, setProblem } = useChange(on.onFailure, CLIENT_PROBLEMS);
  useDraft(on.onDraft, entry.amount !== '' || entry.note !== '');

  const record = (form: HTMLFormElement) =>
    run(undefined, async () => {
      const read = readOpening({ ...entry, isLater: showsLaterDay(form) }, today);
      if ('problem' in read) return setProblem(read.problem);
      const { amountPaise, day, note } = read;
      await api.recordClientOpeningBalance(client.clientId, { id, amountPaise, asOf: day, note });
      on.onDone();
    });

  return (
    <FormDialog
      open
      title={`Opening balance for ${client.name}`}
      confirmLabel={busy ? 'Recording…' : 'Record opening balance'}
      onConfirm={record}
      onCancel={on.onClose}
      busy={busy}
      problem={problem}
    >
      <p className="flex items-center gap-1.5 text-small text-muted">
        From the old books <Hint label="Opening balance">{OLD_BOOKS}</Hint>
      </p>
      <EntryFields entry={entry} onChange={setEntry} amountLabel="Amount owed (₹)" dayLabel="Owed as of" today={today} />
    </FormDialog>
  );
}
