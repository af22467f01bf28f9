import { REASON_MAX } from '@orvane/domain';
import { Button, Dialog, FormFoot, Notice, TextField } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { useChange } from '../../records/use-change.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

type VoidFormProps = {
  title: string;
  explanation: string;
  confirmLabel: string;
  warning?: ReactNode;
  /** Voids the record. The given reason is already trimmed. Rejects with an error code if the record can't be voided. */
  onVoid: (reason: string) => Promise<unknown>;
  onClose: () => void;
  onDraft: ReportDraft;
};

/** Asks for a reason and voids a record of the day book. The voided record stays visible with its reason. */
export function VoidForm({ title, explanation, confirmLabel, warning, onVoid, onClose, onDraft }: VoidFormProps) {
  const [reason, setReason] = useState('');
  const { run, busy, problem, setProblem } = useChange(() => {}, ENTRY_PROBLEMS);
  useDraft(onDraft, reason !== '');
  return (
    <Dialog open title={title} busy={busy} onClose={onClose}>
      <form
        noValidate
        className="grid gap-4"
        onSubmit={event => {
          event.preventDefault();
          if (reason.trim() === '') setProblem(ENTRY_PROBLEMS.REASON_REQUIRED);
          else run(() => onVoid(reason.trim()));
        }}
      >
        <p className="text-muted">{explanation}</p>
        <TextField
          label="Reason"
          maxLength={REASON_MAX}
          data-autofocus=""
          value={reason}
          onChange={event => setReason(event.target.value)}
        />
        {warning}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button size="sm" type="submit" variant="primary" busy={busy}>
            {confirmLabel}
          </Button>
          <Button size="sm" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
        </FormFoot>
      </form>
    </Dialog>
  );
}
