/*
 * Shows the form for a new company admin and sends it. The typed text is kept raw in one state
 * object, and the trimmed name and checked username are derived from it on each render. A
 * successful request passes the temporary password to `onMade`, while a failed one goes to
 * `onFailure`, and a lost response also changes how a later refusal is worded.
 */
import type { Bridge } from '@orvane/requests';
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useChange } from '../../records/use-change.ts';
import { isAnswerLost } from '../../records/use-make-once.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { NAME_MAX } from '../staff/staff-form.tsx';
import type { TemporaryPassword } from '../staff/temporary-password.tsx';
import { readUsername, UsernameField } from '../staff/username.tsx';
import { PROBLEMS } from './company-problems.ts';

/**
 * After a lost response, a taken username may belong to the person this form has just added, so
 * the usual wording would mislead.
 */
const PROBLEMS_AFTER_LOST_RESPONSE: RefusalWords = {
  ...PROBLEMS,
  USERNAME_TAKEN: 'An earlier attempt may have added this person. Close this and refresh to see the latest.',
};

type AddCompanyAdminProps = {
  api: Pick<Bridge, 'addCompanyAdmin'>;
  onClose: () => void;
  onMade: (made: TemporaryPassword) => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

export function AddCompanyAdmin({ api, onClose, onMade, onDraft, onFailure }: AddCompanyAdminProps) {
  const [typed, setTyped] = useState({ name: '', title: '', username: '' });
  const set = (patch: Partial<typeof typed>) => setTyped(before => ({ ...before, ...patch }));
  const name = typed.name.trim();
  const username = readUsername(typed.username);
  /** The username that was sent when a response was lost. The server may have added the person. */
  const [unconfirmed, setUnconfirmed] = useState<string | null>(null);
  // The special wording depends on the current username. If the response for `asha` was lost, a
  // retry with `asha` uses it, but changing the field to `asha2` brings back the normal wording.
  const { run, busy, problem, setProblem } = useChange(
    error => {
      if (isAnswerLost(error)) setUnconfirmed(username);
      onFailure(error);
    },
    username === unconfirmed ? PROBLEMS_AFTER_LOST_RESPONSE : PROBLEMS,
  );
  // Text counts here before trimming, so even a single space in one field is reported as a draft.
  useDraft(onDraft, Object.values(typed).some(Boolean));

  async function add() {
    // The button needs just some text in the username field, so a malformed username gets this
    // far. It is stopped here, before a request is sent.
    if (username === null) {
      return setProblem('A username is letters, digits and . _ @ + -, starting with a letter or digit.');
    }
    // An empty or blank title is sent as null.
    const { temporaryPassword } = await api.addCompanyAdmin({ name, username, title: typed.title.trim() || null });
    onMade({ name, password: temporaryPassword });
  }

  return (
    <FormDialog
      open
      title="Add company admin"
      confirmLabel="Add company admin"
      busy={busy}
      problem={problem}
      canConfirm={name !== '' && typed.username.trim() !== ''}
      onConfirm={() => run(add)}
      onCancel={onClose}
    >
      <p>A company admin can log in on any computer of any lab, see everything there and switch to the other labs.</p>
      <TextField
        label="Name"
        value={typed.name}
        maxLength={NAME_MAX}
        data-autofocus=""
        onChange={event => set({ name: event.target.value })}
      />
      <TextField
        label="Title"
        value={typed.title}
        maxLength={NAME_MAX}
        placeholder="Such as Administrator"
        onChange={event => set({ title: event.target.value })}
      />
      <UsernameField value={typed.username} onChange={username => set({ username })} />
    </FormDialog>
  );
}
