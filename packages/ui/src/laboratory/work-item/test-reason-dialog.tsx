/*
 * Asks for the reason that an action on a test needs. The step selects the title, button label and
 * optional warning, while the typed text stays in the dialog until the user confirms. The caller
 * then gets it trimmed, carries out the action, and reports back through `busy` and `problem`.
 */
import type { LineTest } from '@orvane/application';
import { REASON_MAX } from '@orvane/domain';
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';

/** The actions on a test for which the user must give a reason. */
export type ReasonStep = 'notDone' | 'reopen' | 'sloBreachReason';

type ActingText = { title: (code: string) => string; confirm: string; effect?: string };

/**
 * The `Record` type requires an entry for each `ReasonStep`, so a new step without texts doesn't
 * compile.
 */
const ACTING_TEXT: Readonly<Record<ReasonStep, ActingText>> = {
  notDone: {
    title: code => `Mark ${code} not done`,
    confirm: 'Mark not done',
    effect: 'Tell the front desk: the patient may be due a refund.',
  },
  reopen: {
    title: code => `Reopen ${code}`,
    confirm: 'Reopen',
    effect: 'An earlier sample counts again unless it is rejected. If the test was refunded, it isn’t charged again.',
  },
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
  // Kept in this component, so the text survives when `problem` changes and the user can correct
  // it. Unmounting the dialog discards it.
  const [reason, setReason] = useState('');
  const { title, confirm, effect } = ACTING_TEXT[step];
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
      {effect && <p>{effect}</p>}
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
