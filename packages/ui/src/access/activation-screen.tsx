/*
 * Shows the address of the server and asks for a code and a computer name. On submit, both go to
 * `api.activate`, and after that succeeds `onActivated` lets the caller move on. `useAttempt` runs
 * this sequence and supplies the busy state and the refusal text, which is also what tells the
 * form to put the focus back in its first field.
 */
import type { Bridge } from '@orvane/requests';
import { Button, Notice, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useAttempt } from '../saving/use-attempt.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { CentredCard } from './centred-card.tsx';
import { useFocusFirstFieldOn } from './use-focus-first-field.ts';

const PROBLEMS: RefusalWords = {
  INVALID_LAB_COMPUTER_ACTIVATION_CODE: 'That code is not valid or has expired. Ask your administrator for a new one.',
  INVALID_REQUEST: 'Activation did not finish. Check the code and the computer name, then try again.',
};

type ActivationScreenProps = { api: Pick<Bridge, 'activate'>; serverUrl: string; onActivated: () => Promise<unknown> };

/** The page that connects a new computer to its lab with an activation code. */
export function ActivationScreen({ api, serverUrl, onActivated }: ActivationScreenProps) {
  const { submit, problem, busy } = useAttempt(PROBLEMS);
  const [code, setCode] = useState('');
  const [name, setName] = useState('');

  async function activate() {
    // Spaces around a pasted code are dropped, so " AB12 " is sent as "AB12". A refusal throws
    // here, which skips `onActivated` and keeps the user on this page with what they typed.
    await api.activate(code.trim(), name.trim());
    await onActivated();
  }
  return (
    <CentredCard title="Activate this computer">
      <p>Enter the code from your administrator. This computer will connect to:</p>
      <code>{serverUrl}</code>
      <form ref={useFocusFirstFieldOn(problem)} onSubmit={event => submit(event, activate)} className="mt-2 grid gap-4">
        <TextField label="Activation code" value={code} onChange={event => setCode(event.target.value)} autoFocus required />
        <TextField label="Computer name" value={name} onChange={event => setName(event.target.value)} required />
        {problem && <Notice tone="problem">{problem}</Notice>}
        <Button type="submit" variant="primary" disabled={busy}>
          Activate
        </Button>
      </form>
    </CentredCard>
  );
}
