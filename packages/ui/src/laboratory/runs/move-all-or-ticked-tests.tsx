import type { RunTest } from '@orvane/application';
import { ChoiceMenu } from '@orvane/ui-kit';
import { runSource } from './run-source.ts';

type RunSourceChoiceProps = {
  rows: readonly RunTest[];
  /** The ticked rows. If there are any, only they are moved to another analyser or outside lab. */
  ticked: readonly RunTest[];
  /** Moves the tests to another analyser or outside lab. Undefined if the user may not do this. */
  onMove?: ((sourceId: string) => void) | undefined;
  onChosen: () => void;
};

/** Shows which analyser or outside lab does these tests, and moves all of them, or only the ticked ones, to another. */
export function MoveAllOrTickedTests({ rows, ticked, onMove, onChosen }: RunSourceChoiceProps) {
  const run = runSource(rows);
  const { sourceId, name, choices } = ticked.length > 0 ? runSource(ticked) : run;
  if (!onMove || choices.length === 0) return run.name && <span className="text-small text-muted">Runs on {run.name}</span>;
  const label = ticked.length > 0 ? `Move ${ticked.length} ticked` : 'Runs on';
  const isChoice = choices.some(({ id }) => id === sourceId);
  const now = isChoice ? [] : [{ value: sourceId, label: name ?? 'Several' }];
  return (
    <ChoiceMenu
      // If tests are ticked, this menu moves only those to another analyser or outside lab, and its label says how many. When the
      // label changes, the new `key` closes an open menu. Otherwise the user could move more or fewer tests than the label said.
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
