/*
 * Asks for a name and a starting template, and makes a new letterhead from them. `create` runs
 * through `useChange`, which supplies the busy state and the problem shown in the dialog, while
 * `useMakeLetterheadOnce` keeps a retry from making a second letterhead.
 */
import type { LetterheadSummary } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { type LetterheadTemplate, letterheadTemplate } from '@orvane/templates';
import { ChoiceGroup, FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useChange } from '../records/use-change.ts';
import { useDraft } from '../saving/use-draft.ts';
import { NAME_MAX } from './letterhead-list.ts';
import { LETTERHEAD_PROBLEMS } from './letterhead-problems.ts';
import { type NewLetterheadBridge, useMakeLetterheadOnce } from './use-make-letterhead-once.ts';

const TEMPLATES: readonly { value: LetterheadTemplate; label: string }[] = [
  { value: 'band', label: 'Band' },
  { value: 'centre', label: 'Centred' },
  { value: 'side', label: 'Side stripe' },
];

type NewLetterheadProps = {
  api: NewLetterheadBridge & Pick<Bridge, 'changeLetterhead' | 'saveLetterheadDraft'>;
  letterheads: readonly LetterheadSummary[];
  /**
   * Receives the id of the new letterhead. The parent must close the dialog then, because the
   * dialog doesn't close itself.
   */
  onMade: (id: string) => void;
  onClose: () => void;
  onDraft: (hasDraft: boolean) => void;
  onFailure: (error: unknown) => void;
};

export function NewLetterheadDialog({ api, letterheads, onMade, onClose, onDraft, onFailure }: NewLetterheadProps) {
  const [typed, setName] = useState('');
  const [template, setTemplate] = useState<LetterheadTemplate>('band');
  const { run, busy, problem } = useChange(onFailure, LETTERHEAD_PROBLEMS);
  const make = useMakeLetterheadOnce(api, letterheads);
  const name = typed.trim();
  // Any typed text counts as unsaved, even spaces, although a name of spaces alone can't be
  // confirmed.
  useDraft(onDraft, typed !== '');
  async function create() {
    const design = letterheadTemplate(template);
    // The callback is for a letterhead that already exists after an earlier attempt. The user may
    // have changed the name or the template since, so both are sent again for its id.
    const made = await make({ name, from: { template } }, design, async ({ id }) => {
      await api.changeLetterhead(id, { name });
      return api.saveLetterheadDraft(id, design);
    });
    // If a request fails, this line isn't reached, and the dialog stays open with what was typed.
    onMade(made);
  }

  return (
    <FormDialog
      open
      title="New letterhead"
      confirmLabel="Create"
      canConfirm={name !== ''}
      busy={busy}
      problem={problem}
      onCancel={onClose}
      onConfirm={() => run(create)}
    >
      <TextField label="Name" maxLength={NAME_MAX} value={typed} onChange={event => setName(event.target.value)} />
      <ChoiceGroup legend="Starting template" value={template} options={TEMPLATES} onChange={setTemplate} />
    </FormDialog>
  );
}
