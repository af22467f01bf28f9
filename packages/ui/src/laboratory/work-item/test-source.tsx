import type { LineTest } from '@orvane/application';
import { ChoiceMenu, FormDialog, SelectField } from '@orvane/ui-kit';
import { useState } from 'react';

type Choice = { value: string; label: string };

/** The analysers and outside labs that can do a test, including the one that does it now. */
function choicesOf({ source, sources }: Pick<LineTest, 'source' | 'sources'>): Choice[] {
  const isListed = sources.some(({ id }) => id === source?.id);
  return [...(source && !isListed ? [source] : []), ...sources].map(({ id, name }) => ({ value: id, label: name }));
}

/** The menu in which the user chooses the machine or outside lab for a test. The choice is saved at once. */
export function RunsOnField({ test, onMove }: { test: LineTest; onMove: (sourceId: string) => void }) {
  const current = test.source?.id ?? '';
  const choices = choicesOf(test);
  return (
    <ChoiceMenu
      label={`${test.shortCode} runs on`}
      labelStyle="hidden"
      size="xs"
      className="w-auto max-w-full"
      value={current}
      options={test.source ? choices : [{ value: '', label: 'Not known' }, ...choices]}
      onChange={onMove}
    />
  );
}

type MoveTestDialogProps = {
  test: LineTest;
  problem: string | null;
  /** Called with the id of the chosen analyser or outside lab, or null if the user changed nothing. */
  onClose: (movedTo: string | null) => void;
};

/** The dialog that corrects which analyser or outside lab did a test, after work on the test has begun. */
export function TestSourceCorrectionDialog({ test, problem, onClose }: MoveTestDialogProps) {
  const current = test.source?.id;
  const [to, setTo] = useState(current ?? test.sources[0]?.id ?? '');
  return (
    <FormDialog
      open
      title={`Where ${test.shortCode} ran`}
      confirmLabel="Change"
      problem={problem}
      onConfirm={() => onClose(to === current ? null : to)}
      onCancel={() => onClose(null)}
    >
      <SelectField label="Ran on" value={to} options={choicesOf(test)} onChange={setTo} />
    </FormDialog>
  );
}
