import type { RunTest } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { ENTRY_PROBLEMS as MONEY_PROBLEMS } from '../../finance/entry-problems.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { entryProblem } from '../entry/save-words.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

const PROBLEMS: RefusalWords = { ...ENTRY_PROBLEMS, SOURCE_NOT_AVAILABLE: MONEY_PROBLEMS.SOURCE_NOT_AVAILABLE };

type MoveRunOptions = {
  api: Pick<Bridge, 'changeTestSource'>;
  rows: readonly RunTest[] | null;
  onProblem: (problem: string | null) => void;
  onMoved: () => Promise<unknown>;
};

/**
 * Returns a function that moves the tests in `rows` to another analyser or outside lab. If one test can't move, none does. Typed
 * values that aren't saved yet stay in the grid, and can still be saved after the move.
 */
export function useMoveRun({ api, rows, onProblem, onMoved }: MoveRunOptions): (sourceId: string) => Promise<void> {
  const { run } = useAttempt();
  return async sourceId => {
    if (!rows) return;
    await run(
      async () => {
        onProblem(null);
        const ids = rows.map(({ labTestId }) => labTestId);
        await api.changeTestSource(ids, sourceId);
        await onMoved();
      },
      error => onProblem(entryProblem(error, PROBLEMS)),
    );
  };
}
