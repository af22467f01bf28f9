import type { RunTest } from '@orvane/application';
import { ChoiceMenu } from '@orvane/ui-kit';
import { runSource } from './run-source.ts';

type RunSourceChoiceProps = {
  rows: readonly RunTest[];
  /** Left out for people who may not move tests. */
  onMove?: ((sourceId: string) => void) | undefined;
  onChosen: () => void;
};

/** Where the whole run runs, and the way to move it. */
export function RunSourceChoice({ rows, onMove, onChosen }: RunSourceChoiceProps) {
  const { sourceId, name, choices } = runSource(rows);
  if (!onMove || choices.length === 0) return name && <span className="text-small text-muted">Runs on {name}</span>;
  const isChoice = choices.some(({ id }) => id === sourceId);
  const now = isChoice ? [] : [{ value: sourceId, label: name ?? 'Several' }];
  return (
    <ChoiceMenu
      label="Runs on"
      labelStyle="inline"
      className="min-w-0"
      value={sourceId}
      options={[...now, ...choices.map(({ id, name }) => ({ value: id, label: name }))]}
      onChange={onMove}
      onChosen={onChosen}
    />
  );
}
