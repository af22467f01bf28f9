import type { Bridge } from '@orvane/requests';
import { useQueuedAnswer } from '../../reading/use-queued-answer.ts';
import { type WorkIndex, workIndex } from './lab-board.ts';

const NONE = workIndex([]);

/**
 * The delay in ms before the worklist is read. The open invoice is read first, because the worklist is much larger and nobody
 * waits for it.
 */
const PAUSE_MS = 200;

/**
 * Reads who works on which invoices, and which have results that were sent back. The index is empty while `isWanted` is false.
 */
export function useWorkersByInvoice(
  api: Pick<Bridge, 'worklist'>,
  isWanted: boolean,
  round: number,
): { index: WorkIndex; refusal: unknown } {
  // The pause lets the open invoice load first. `useQueuedAnswer` runs only one of these slow requests at a time, although each
  // saved result triggers one.
  async function read() {
    await new Promise(resolve => setTimeout(resolve, PAUSE_MS));
    return workIndex(await api.worklist({}));
  }
  const { answer, refusal } = useQueuedAnswer(isWanted ? 'everyone' : null, read, round);
  return { index: answer ?? NONE, refusal };
}
