import type { RunTest } from '@orvane/application';
import { ChoiceMenu } from '@orvane/ui-kit';
import { runSource } from './run-source.ts';

type RunSourceChoiceProps = {
  rows: readonly RunTest[];
  /** Those of the rows that are ticked: they move alone. */
  ticked: readonly RunTest[];
  /** Left out for people who may not move tests. */
  onMove?: ((sourceId: string) => void) | undefined;
  onChosen: () => void;
};

/** Where the run runs, and the way to move all of it or its ticked rows. */
export function RunSourceChoice({ rows, ticked, onMove, onChosen }: RunSourceChoiceProps) {
  const run = runSource(rows);
  const { sourceId, name, choices } = ticked.length > 0 ? runSource(ticked) : run;
  if (!onMove || choices.length === 0) return run.name && <span className="text-small text-muted">Runs on {run.name}</span>;
  const label = ticked.length > 0 ? `Move ${ticked.length} ticked` : 'Runs on';
  const isChoice = choices.some(({ id }) => id === sourceId);
  const now = isChoice ? [] : [{ value: sourceId, label: name ?? 'Several' }];
  return (
    <ChoiceMenu
      // An open list closes when a ticked row leaves the run: a choice would move other rows than the label said.
      key={label}
      label={label}
      labelStyle="inline"
      className="min-w-0"
      value={sourceId}
      options={[...now, ...choices.map(({ id, name }) => ({ value: id, label: name }))]}
      onChange={onMove}
      onChosen={onChosen}
    />
  );
}
