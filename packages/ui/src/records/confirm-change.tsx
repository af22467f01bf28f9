import { REASON_MAX } from '@orvane/domain';
import { Button, Dialog, FormFoot, Notice, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useChange } from './use-change.ts';
import { useDraft } from './use-draft.ts';

/** What is asked before a change. */
export type ChangeConfirmation = {
  title: string;
  /** Tells the record from others of its name. */
  about?: string;
  explanation: string;
  confirmLabel: string;
  needsReason: boolean;
  /** Removes or ends something. */
  danger?: boolean;
  /** The change itself; the reason is trimmed, and empty where none is asked. */
  run: (reason: string) => Promise<unknown>;
};

type ConfirmChangeProps = {
  /** Null while nothing is asked. */
  confirmation: ChangeConfirmation | null;
  specific?: RefusalWords;
  onClose: () => void;
  /** Only once the server has said yes; the dialog is closed by then. */
  onDone: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** The dialog that asks before a change on the server. */
export function ConfirmChange({ confirmation, ...rest }: ConfirmChangeProps) {
  return confirmation && <ReasonForm confirmation={confirmation} {...rest} />;
}

type ReasonFormProps = Omit<ConfirmChangeProps, 'confirmation'> & { confirmation: ChangeConfirmation };

function ReasonForm({ confirmation, specific, onClose, onDone, onDraft, onFailure }: ReasonFormProps) {
  const { title, about, explanation, confirmLabel, needsReason, danger = false } = confirmation;
  const [reason, setReason] = useState('');
  const { run, busy, problem, setProblem } = useChange(onFailure, specific);
  useDraft(onDraft, reason !== '');

  const given = reason.trim();
  const confirm = () =>
    run(undefined, async () => {
      await confirmation.run(given);
      onClose();
      onDone();
    });

  const startsOnCancel = danger && !needsReason;
  // The change can't be called back once it runs, so nothing looks as if it could.
  const cancel = (
    <Button key="cancel" size="sm" disabled={busy} onClick={onClose} data-autofocus={startsOnCancel ? '' : undefined}>
      Cancel
    </Button>
  );
  const change = (
    <Button key="change" size="sm" type="submit" variant={danger ? 'danger-filled' : 'primary'} busy={busy}>
      {confirmLabel}
    </Button>
  );
  return (
    <Dialog open title={title} onClose={onClose} busy={busy}>
      <form
        className="grid gap-4"
        onSubmit={event => {
          event.preventDefault();
          event.stopPropagation();
          if (needsReason && given === '') setProblem('Give a reason. It is kept in the audit log.');
          else confirm();
        }}
      >
        {about && <p className="font-semibold wrap-anywhere">{about}</p>}
        <p>{explanation}</p>
        {needsReason && (
          <TextField
            label="Reason"
            value={reason}
            maxLength={REASON_MAX}
            data-autofocus=""
            onChange={event => setReason(event.target.value)}
          />
        )}
        {problem && <Notice tone="problem">{problem}</Notice>}
        {/* Tab leads to the change: from the reason, or from the Cancel that has the keyboard. */}
        <FormFoot>{startsOnCancel ? [cancel, change] : [change, cancel]}</FormFoot>
      </form>
    </Dialog>
  );
}
