import { useCallback, useRef } from 'react';
import { type Answered, useAnswer } from './use-answer.ts';
import { useNewestRequest } from './use-newest-request.ts';

/** Like `useAnswer`, but for slow reads: only one runs at a time. Of the reads requested meanwhile, only the last one runs. */
export function useQueuedAnswer<Answer>(key: string | null, read: () => Promise<Answer>, round: unknown = 0): Answered<Answer> {
  const inTurn = useTurns();
  return useAnswer(key, () => inTurn(read), round);
}

function useTurns() {
  const underWay = useRef<Promise<unknown>>(Promise.resolve());
  const begin = useNewestRequest();
  return useCallback(
    <Answer>(read: () => Promise<Answer>): Promise<Answer> => {
      const isNewest = begin();
      const turn = underWay.current.then(() => {
        // This error is never shown, because a newer read has replaced this one.
        if (!isNewest()) throw new Error('Overtaken by a newer reading.');
        return read();
      });
      underWay.current = turn.catch(() => {});
      return turn;
    },
    [begin],
  );
}
