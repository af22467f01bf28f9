import type { Bridge } from '@orvane/requests';
import { useQueuedAnswer } from '../../reading/use-queued-answer.ts';
import { type WorkIndex, workIndex } from './lab-board.ts';

const NONE = workIndex([]);

/** Time for the open invoice to be read first: this is far more to read, and nobody waits for it. */
const PAUSE_MS = 200;

/** Who works on what. It stays empty while it is not wanted. */
export function useWorkIndex(
  api: Pick<Bridge, 'worklist'>,
  isWanted: boolean,
  round: number,
): { index: WorkIndex; refusal: unknown } {
  // Each value that is typed on the bench begins a round: they come faster than a busy day is read.
  async function read() {
    await new Promise(resolve => setTimeout(resolve, PAUSE_MS));
    return workIndex(await api.worklist({}));
  }
  const { answer, refusal } = useQueuedAnswer(isWanted ? 'everyone' : null, read, round);
  return { index: answer ?? NONE, refusal };
}
