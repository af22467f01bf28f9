/*
 * Lets a user choose a PIN, confirmed with the current password, and tells the surrounding dialog
 * when it is saved. While the form holds typed text it reports a draft, and while it saves it asks
 * the dialog to stay open.
 */
import type { Bridge } from '@orvane/requests';
import { Button, FormFoot, Notice, PinField, TextField, useKeepDialogOpen } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useAttempt } from '../saving/use-attempt.ts';
import { useDraft } from '../saving/use-draft.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useFocusFirstFieldOn } from './use-focus-first-field.ts';

/**
 * `INVALID_LOGIN` is about the current password here, as no username is asked for.
 */
const PROBLEMS: RefusalWords = { INVALID_PIN: 'A PIN is 4 to 6 digits.', INVALID_LOGIN: 'That password is not right.' };

type SetPinDialogProps = {
  api: Pick<Bridge, 'setPin'>;
  onDone: () => void;
  onCancel: () => void;
  onDraft: ReportDraft;
};

/** The dialog in which a user sets a PIN for this computer. It also asks for the password. */
export function SetPinDialog({ api, onDone, onCancel, onDraft }: SetPinDialogProps) {
  const { submit, problem, busy } = useAttempt(PROBLEMS);
  useKeepDialogOpen(busy);
  const [pin, setPin] = useState('');
  const [password, setPassword] = useState('');

  // One filled field is enough to count as unsaved. After a failed attempt the password is cleared
  // but the PIN stays, so the draft remains.
  useDraft(onDraft, pin !== '' || password !== '');

  // `onDone` is reached only if the back end accepted the PIN. A refusal throws first, and the
  // form stays open with its message.
  async function save() {
    await api.setPin(pin, password);
    onDone();
  }
  return (
    <form
      ref={useFocusFirstFieldOn(problem)}
      onSubmit={event => submit(event, save, () => setPassword(''))}
      className="grid gap-4"
    >
      <PinField label="New PIN" value={pin} onChange={setPin} autoFocus required />
      <TextField
        label="Current password"
        type="password"
        value={password}
        onChange={event => setPassword(event.target.value)}
        required
      />
      {problem && <Notice tone="problem">{problem}</Notice>}
      <FormFoot>
        <Button size="sm" type="submit" variant="primary" busy={busy} busyLabel="Checking…">
          Save PIN
        </Button>
        <Button size="sm" disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
      </FormFoot>
    </form>
  );
}
