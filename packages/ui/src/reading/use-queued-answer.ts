import { useCallback, useRef } from 'react';
import { type Answered, useAnswer } from './use-answer.ts';
import { useNewest } from './use-newest.ts';

/**
 * `useAnswer` for what is asked with each key typed, and for what takes long: one reading runs at a time, and of those wanted
 * meanwhile only the last is made, or each would wait for all before it.
 */
export function useQueuedAnswer<Answer>(key: string | null, read: () => Promise<Answer>, round: unknown = 0): Answered<Answer> {
  const inTurn = useTurns();
  return useAnswer(key, () => inTurn(read), round);
}

function useTurns() {
  const underWay = useRef<Promise<unknown>>(Promise.resolve());
  const begin = useNewest();
  return useCallback(
    <Answer>(read: () => Promise<Answer>): Promise<Answer> => {
      const isNewest = begin();
      const turn = underWay.current.then(() => {
        // Nobody sees this: the reading that came after it is the one that counts.
        if (!isNewest()) throw new Error('Overtaken by a newer reading.');
        return read();
      });
      underWay.current = turn.catch(() => {});
      return turn;
    },
    [begin],
  );
}
