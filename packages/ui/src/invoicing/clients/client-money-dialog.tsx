import { REASON_MAX } from '@orvane/domain';
import { DateStepper, FormDialog, TextField } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { useChange } from '../../records/use-change.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { CLIENT_PROBLEMS } from './client-text.ts';
import type { ReadEntry, Refused, TypedEntry } from './money-entries.ts';

export type MoneyFormProps = {
  client: { clientId: string; name: string };
  today: string;
  /** Called after the server has saved the entry. */
  onDone: () => void;
  onClose: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

type ClientMoneyDialogProps = Omit<MoneyFormProps, 'client'> & {
  title: string;
  confirmLabel: string;
  canConfirm?: boolean;
  amountLabel: string;
  dayLabel: string;
  /** Checks the input. Returns the first error, or the entry to send. */
  read: (entry: TypedEntry) => Refused | ReadEntry;
  send: (id: string, entry: ReadEntry) => Promise<unknown>;
  /** Content above the fields. */
  lead?: ReactNode;
  /** A field between the amount and the day, such as the payment mode. */
  besideAmount?: ReactNode;
  /** A text below the note, such as who will read it. */
  aboutNote?: string;
};

const MAYBE_RECORDED = 'It may be recorded already. Try again here: it will count only once.';

// After these errors, users would otherwise close the dialog and enter the same money in a new one, which counts it twice.
const PROBLEMS: RefusalWords = {
  ...CLIENT_PROBLEMS,
  OFFLINE: `No answer from the server. ${MAYBE_RECORDED}`,
  SERVER_ERROR: `The server had a problem. ${MAYBE_RECORDED}`,
};

/** A dialog that records a client's payment or opening balance, with its day and a note. */
export function ClientMoneyDialog(props: ClientMoneyDialogProps) {
  const { title, confirmLabel, canConfirm, amountLabel, dayLabel, today, read, send, lead, besideAmount, aboutNote, ...on } =
    props;
  // All attempts of this form send the same id, so that the server never records the entry twice.
  const [id] = useState(() => crypto.randomUUID());
  const [entry, setEntry] = useState({ amount: '', day: today, note: '' });
  const change = (changed: Partial<typeof entry>) => setEntry(now => ({ ...now, ...changed }));
  const { run, busy, problem, setProblem } = useChange(on.onFailure, PROBLEMS);
  useDraft(on.onDraft, entry.amount !== '' || entry.note !== '');

  const record = () =>
    run(async () => {
      const taken = read(entry);
      if ('problem' in taken) return setProblem(taken.problem);
      await send(id, taken);
      on.onDone();
    });

  return (
    <FormDialog
      open
      title={title}
      confirmLabel={busy ? 'Recording…' : confirmLabel}
      onConfirm={record}
      onCancel={on.onClose}
      busy={busy}
      problem={problem}
      canConfirm={canConfirm}
    >
      {lead}
      <TextField
        label={amountLabel}
        value={entry.amount}
        inputMode="decimal"
        data-autofocus=""
        onChange={event => change({ amount: event.target.value })}
      />
      {besideAmount}
      <DateStepper
        today={today}
        label={dayLabel}
        labelStyle="stacked"
        value={entry.day}
        max={today}
        onChange={day => change({ day })}
      />
      <div className="grid gap-1.5">
        <TextField
          label="Note (optional)"
          value={entry.note}
          maxLength={REASON_MAX}
          onChange={event => change({ note: event.target.value })}
        />
        {aboutNote && <p className="text-small text-muted">{aboutNote}</p>}
      </div>
    </FormDialog>
  );
}
