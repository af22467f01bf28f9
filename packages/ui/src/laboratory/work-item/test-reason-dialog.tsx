import type { LineTest } from '@orvane/application';
import { REASON_MAX } from '@orvane/domain';
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';

/** The actions on a test for which the user must give a reason. */
export type ReasonStep = 'notDone' | 'reopen' | 'sloBreachReason';

const ACTING_TEXT: Readonly<Record<ReasonStep, { title: (code: string) => string; confirm: string }>> = {
  notDone: { title: code => `Mark ${code} not done`, confirm: 'Mark not done' },
  reopen: { title: code => `Reopen ${code}`, confirm: 'Reopen' },
  sloBreachReason: { title: code => `Why ${code} is late`, confirm: 'Save reason' },
};

type TestReasonDialogProps = {
  step: ReasonStep;
  test: Pick<LineTest, 'shortCode'>;
  busy: boolean;
  problem: string | null;
  onConfirm: (reason: string) => unknown;
  onCancel: () => void;
};

export function TestReasonDialog({ step, test, busy, problem, onConfirm, onCancel }: TestReasonDialogProps) {
  const [reason, setReason] = useState('');
  const { title, confirm } = ACTING_TEXT[step];
  return (
    <FormDialog
      open
      title={title(test.shortCode)}
      confirmLabel={confirm}
      busy={busy}
      problem={problem}
      onConfirm={() => onConfirm(reason.trim())}
      onCancel={onCancel}
    >
      <TextField
        label="Reason"
        required
        maxLength={REASON_MAX}
        data-autofocus=""
        value={reason}
        onChange={event => setReason(event.target.value)}
      />
    </FormDialog>
  );
}
