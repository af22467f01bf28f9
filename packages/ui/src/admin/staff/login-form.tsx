/*
 * Collects a username and a first password for one staff member and creates the login. Both texts
 * live only in this component's state until the user confirms. The checks then run in order, and
 * the first one that fails sets the message and ends the attempt before any request.
 */
import type { StaffSummary } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { FormDialog, PasswordField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useChange } from '../../records/use-change.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { PROBLEMS } from './staff-problems.ts';
import { readUsername, USERNAME_RULE, UsernameField } from './username.tsx';

/**
 * Used for both the check and its message, so the two can't disagree: 9 characters are refused and
 * 10 are accepted.
 */
const PASSWORD_MIN = 10;
const PASSWORD_MAX = 1024;

type LoginFormProps = {
  person: Pick<StaffSummary, 'id' | 'name'>;
  api: Pick<Bridge, 'createLogin'>;
  onSaved: () => void;
  onClose: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** The dialog that creates a username and a first password for a staff member. */
export function LoginForm({ person, api, onSaved, onClose, onDraft, onFailure }: LoginFormProps) {
  const [username, setUsername] = useState('');
  const [password, setPassword] = useState('');
  const { run, busy, problem, setProblem } = useChange(onFailure, PROBLEMS);
  // Only whether something is typed is reported as a draft, not the texts themselves.
  useDraft(onDraft, username !== '' || password !== '');

  async function give() {
    const read = readUsername(username);
    if (read === null) return setProblem(USERNAME_RULE);
    // The password is measured and sent exactly as typed, so blanks at its ends count as
    // characters.
    if (password.length < PASSWORD_MIN) return setProblem(`The first password needs at least ${PASSWORD_MIN} characters.`);
    await api.createLogin(person.id, read, password);
    // Reached only after the login was created, because a failed request leaves the function at
    // the line before.
    onSaved();
  }

  return (
    <FormDialog
      open
      title={`Give ${person.name} a login`}
      confirmLabel="Give login"
      busy={busy}
      problem={problem}
      onConfirm={() => run(give)}
      onCancel={onClose}
    >
      <p>They must choose a new password the first time they log in. Give them this password in person.</p>
      <UsernameField value={username} data-autofocus="" onChange={setUsername} />
      <PasswordField
        label="First password"
        value={password}
        maxLength={PASSWORD_MAX}
        onChange={event => setPassword(event.target.value)}
      />
    </FormDialog>
  );
}
