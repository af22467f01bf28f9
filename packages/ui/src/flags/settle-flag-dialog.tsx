import type { Flag } from '@orvane/application';
import { REASON_MAX } from '@orvane/domain';
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useAttempt } from '../saving/use-attempt.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { flagFix } from './flag-fixes.ts';
import { flagText } from './flag-words.ts';
import type { FlagsLink } from './flags-link.ts';

const NOTE_REQUIRED = 'Say what was done about it.';
const SETTLE_PROBLEMS: RefusalWords = {
  NOTE_REQUIRED,
  NOT_PERMITTED: 'You may not settle this flag.',
  NOT_FOUND: 'That flag is no longer on this computer.',
  INVALID_INPUT: 'The note is too long or holds characters that cannot be saved.',
};

type SettleFlagDialogProps = {
  api: Pick<FlagsLink['api'], 'settleFlag'>;
  /** The flag (a warning about a record) that the user wants to mark as dealt with. Null while the dialog is closed. */
  flag: Flag | null;
  /** The name of the flagged record. Not needed if the page already shows that record. */
  record?: string | null;
  onSettled: (flag: Flag) => void;
  onCancel: () => void;
};

/** Asks for a note, and marks a flag as settled. A flag is a warning about a record, and the record itself doesn't change. */
export function SettleFlagDialog({ api, flag, record, onSettled, onCancel }: SettleFlagDialogProps) {
  const [typed, setTyped] = useState({ flagId: '', note: '' });
  const { run, problem, setProblem } = useAttempt(SETTLE_PROBLEMS);
  // Clears the note when a different flag is opened. If the same flag is opened again, its note stays.
  if (flag && flag.id !== typed.flagId) {
    setTyped({ flagId: flag.id, note: '' });
    setProblem(null);
  }

  async function settle() {
    if (!flag) return;
    const note = typed.note.trim();
    if (note === '') {
      setProblem(NOTE_REQUIRED);
      return;
    }
    await run(async () => {
      const settled = await api.settleFlag(flag.id, note);
      // Some flags (warnings about records) exist only on the server. For these, `settleFlag` returns nothing, so the settled
      // flag is built from the typed note.
      onSettled(settled ?? { ...flag, settled: { by: null, at: new Date().toISOString(), note } });
    });
  }

  const fix = flag && flagFix(flag.code);
  return (
    <FormDialog
      open={flag !== null}
      title="Mark settled"
      confirmLabel="Mark settled"
      onConfirm={settle}
      onCancel={onCancel}
      problem={problem}
    >
      {flag && <p className="font-semibold">{flagText(flag.code, flag.detail)}</p>}
      {record && <p>{record}</p>}
      {fix && <p className="text-small text-muted">{fix}</p>}
      <TextField
        label="Note"
        value={typed.note}
        maxLength={REASON_MAX}
        data-autofocus=""
        onChange={event => setTyped(now => ({ ...now, note: event.target.value }))}
      />
    </FormDialog>
  );
}
