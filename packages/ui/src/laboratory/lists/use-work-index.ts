import type { Bridge } from '../../../../../src/shared/index.ts';
import { useAnswer } from '../../common/use-answer.ts';
import { type WorkIndex, workIndex } from './lab-board.ts';

const NONE = workIndex([]);

/** Who works on what. It stays empty while it is not wanted. */
export function useWorkIndex(
  api: Pick<Bridge, 'worklist'>,
  isWanted: boolean,
  round: number,
): { index: WorkIndex; refusal: unknown } {
  // Each value that is typed on the bench begins a round: they come faster than a busy day is read.
  const { answer, refusal } = useAnswer(isWanted ? 'everyone' : null, async () => workIndex(await api.worklist({})), round);
  return { index: answer ?? NONE, refusal };
}
