import { REASON_MAX } from '@orvane/domain';
import { Button, Dialog, FormFoot, Notice, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useDraft } from '../saving/use-draft.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useChange } from './use-change.ts';

/** The texts and the action of a dialog that asks before a change. */
export type ChangeConfirmation = {
  title: string;
  /** Details that distinguish the record from others with the same name. */
  about?: string;
  explanation: string;
  confirmLabel: string;
  needsReason: boolean;
  /** True if the change removes or ends something. This makes the button red. */
  danger?: boolean;
  /** Sends the change. `reason` is trimmed, and empty if the dialog doesn't ask for one. */
  run: (reason: string) => Promise<unknown>;
};

type ConfirmChangeProps = {
  /** The open dialog, or null. */
  confirmation: ChangeConfirmation | null;
  specific?: RefusalWords;
  onClose: () => void;
  /** Called after the server has accepted the change and the dialog has closed. */
  onDone: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** The dialog that asks for confirmation before a change on the server. */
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
    run(async () => {
      await confirmation.run(given);
      onClose();
      onDone();
    });

  const startsOnCancel = danger && !needsReason;
  // Disabled while the change is being sent, because it can't be cancelled any more.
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
        {/* The first Tab must lead to the button that makes the change. So Cancel comes first only if it has the focus when
            the dialog opens. */}
        <FormFoot>{startsOnCancel ? [cancel, change] : [change, cancel]}</FormFoot>
      </form>
    </Dialog>
  );
}
