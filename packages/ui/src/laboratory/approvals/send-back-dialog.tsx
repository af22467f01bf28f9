/*
 * Asks for a note and sends a submitted test back to the technician. The form's submit goes
 * through `useAttempt`, which runs `sendBack` and supplies the `busy` and `problem` that the frame
 * shows. An error that counts as stale also calls `onStale`, so that the parent can react.
 */
import type { LabTestView } from '@orvane/application';
import { REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useAttempt } from '../../saving/use-attempt.ts';
import { isStale, PROBLEMS } from './approval-problems.ts';
import { DecisionDialogFrame } from './decision-dialog-frame.tsx';

type SendBackDialogProps = {
  api: Pick<Bridge, 'test' | 'sendBack'>;
  /** The test as it was shown when the dialog opened. */
  view: LabTestView;
  onDone: (words: string) => void;
  onCancel: () => void;
  onStale: () => void;
};

export function SendBackDialog({ api, view, onDone, onCancel, onStale }: SendBackDialogProps) {
  const [typed, setTyped] = useState('');
  const { submit, busy, problem } = useAttempt(PROBLEMS);
  const name = `${view.test.shortCode} of ${view.dayNumber}`;

  // The steps run in order and a throw skips the rest, so `onDone` is called only after the
  // request has succeeded.
  async function sendBack() {
    const note = typed.trim();
    // A note of spaces alone is trimmed to nothing and stops here, before any request is made.
    if (note === '') throw new Error('REASON_REQUIRED');
    // `sendBack` doesn't notice if the test was changed while the dialog was open. So this is checked first.
    const { state } = await api.test(view.labTestId);
    // `view` holds the state that the user read. A different `latestId` means that the test has
    // changed since, so the note isn't sent.
    if (state.latestId !== view.state.latestId) throw new Error('LAB_STALE');
    await api.sendBack(view.labTestId, note);
    onDone(`${name} sent back.`);
  }

  return (
    <DecisionDialogFrame
      title={`Send ${name} back`}
      confirmLabel="Send back"
      busy={busy}
      problem={problem}
      onConfirm={event => submit(event, sendBack, error => isStale(error) && onStale())}
      onCancel={onCancel}
    >
      <p>The test goes back to in progress, and the technician sees the note.</p>
      <TextField
        label="Note for the technician"
        maxLength={REASON_MAX}
        value={typed}
        data-autofocus=""
        onChange={event => setTyped(event.target.value)}
      />
    </DecisionDialogFrame>
  );
}
