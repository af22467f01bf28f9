import type { RunTest } from '@orvane/application';

interface RunSource {
  /** The id of the analyser or outside lab, if it is the same for all rows. Otherwise empty. */
  sourceId: string;
  name: string | null;
  /** The analysers and outside labs that can each do the tests of all rows. */
  choices: { id: string; name: string }[];
}

export function runSource(rows: readonly Pick<RunTest, 'source' | 'sources'>[]): RunSource {
  const [first, ...others] = rows;
  const source = first?.source && others.every(row => row.source?.id === first.source?.id) ? first.source : null;
  const choices = (first?.sources ?? []).filter(({ id }) => others.every(row => row.sources.some(other => other.id === id)));
  return {
    sourceId: source?.id ?? '',
    name: source?.name ?? null,
    choices: choices.map(({ id, name }) => ({ id, name })),
  };
}
