import type { ClientsSetup } from '@orvane/contracts';
import { FormDialog, Notice, SelectField, showsLaterDay } from '@orvane/ui-kit';
import { useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import type { ReportDraft } from '../../access/unsaved-typing.ts';
import { useChange } from '../../admin/kit/use-change.ts';
import { useDraft } from '../../admin/kit/use-draft.ts';
import { formatRupees, parseRupees } from '../money-text.ts';
import { CLIENT_PROBLEMS } from './client-text.ts';
import { EntryFields } from './entry-fields.tsx';
import { readPayment } from './money-entries.ts';

export type MoneyFormProps = {
  client: { clientId: string; name: string };
  today: string;
  /** The server has taken it. */
  onDone: () => void;
  onClose: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

type PatientPaymentFormProps = MoneyFormProps & {
  api: Pick<Bridge, 'recordClientPayment'>;
  modes: ClientsSetup['paymentModes'];
  /** Below zero what they have paid ahead. */
  owedPaise: number;
};

/** Money received from a client. */
export function PatientPaymentForm({ api, client, modes, owedPaise, today, ...on }: PatientPaymentFormProps) {
  // One id for every try of this form: a payment that was taken although its answer was lost is not recorded twice.
  const [id] = useState(() => crypto.randomUUID());
  const offered = modes.filter(({ hidden }) => !hidden);
  const [entry, setEntry] = useState({ amount: '', day: today, note: '' });
  const [modeCode, setModeCode] = useState(offered[0]?.code ?? '');
  const { run, busy, problem, setProblem } = useChange(on.onFailure, CLIENT_PROBLEMS);
  useDraft(on.onDraft, entry.amount !== '' || entry.note !== '');

  const record = (form: HTMLFormElement) =>
    run(undefined, async () => {
      const read = readPayment({ ...entry, isLater: showsLaterDay(form) }, modeCode, today);
      if ('problem' in read) return setProblem(read.problem);
      const { amountPaise, day, note } = read;
      await api.recordClientPayment(client.clientId, { id, amountPaise, modeCode, paidOn: day, note });
      on.onDone();
    });

  return (
    <FormDialog
      open
      title={`Record payment from ${client.name}`}
      confirmLabel={busy ? 'Recording…' : 'Record'}
      onConfirm={record}
      onCancel={on.onClose}
      busy={busy}
      problem={problem}
      canConfirm={offered.length > 0}
    >
      <EntryFields entry={entry} onChange={setEntry} amountLabel="Amount (₹)" dayLabel="Paid on" today={today}>
        <Notice>{owedBesidePayment(owedPaise, parseRupees(entry.amount) ?? 0)}</Notice>
        {offered.length > 0 ? (
          <SelectField
            label="Mode"
            value={modeCode}
            options={offered.map(({ code, name }) => ({ value: code, label: name }))}
            onChange={setModeCode}
          />
        ) : (
          <Notice tone="problem">The payment modes can’t be read here. Reload, or ask an administrator.</Notice>
        )}
      </EntryFields>
    </FormDialog>
  );
}

/** A payment can't be taken back, so that a slip in its amount must be seen before it is recorded. */
function owedBesidePayment(owedPaise: number, paidPaise: number): string {
  const owed = Math.max(0, owedPaise);
  const now = owed === 0 ? 'They owe nothing now.' : `They owe ${formatRupees(owed)} now.`;
  return paidPaise <= owed ? now : `${now} ${formatRupees(paidPaise - owed)} of this will be an advance.`;
}
