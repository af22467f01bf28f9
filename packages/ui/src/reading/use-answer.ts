import { useLatest } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useState } from 'react';
import { useNewest } from './use-newest.ts';

export type Answered<Answer> = {
  /** The last answer to this very key; null until there is one. A reading that is under way or refused leaves it. */
  answer: Answer | null;
  /** Why the newest reading of this key was refused; null once one is answered. */
  refusal: unknown;
  /** The last answer to any key, for what may go on standing there until the next one is in. */
  last: Answer | null;
  /** Reads again now, and settles once that is answered or refused. */
  readAgain: () => Promise<void>;
  /** Shows at once what a change has made of the answer, and reads again: a reading that began before would undo it. */
  amend: (change: (answer: Answer) => Answer) => Promise<void>;
};

type Held<Answer> = { key: string } & Pick<Answered<Answer>, 'answer' | 'refusal' | 'last'>;

/**
 * Reads for a screen: at once, and again with each new `key`, which names what is read, and each new `round`. A null key reads
 * nothing. Of readings that overlap the newest counts, and what was read for one key is never the answer to another.
 */
export function useAnswer<Answer>(key: string | null, read: () => Promise<Answer>, round: unknown = 0): Answered<Answer> {
  const [held, setHeld] = useState<Held<Answer> | null>(null);
  const latestRead = useLatest(read);
  const begin = useNewest();

  const readAgain = useCallback(async () => {
    // Also without a key: the answers still on their way are for another one.
    const isNewest = begin();
    if (key === null) return;
    try {
      const answer = await latestRead.current();
      if (isNewest()) setHeld({ key, answer, refusal: null, last: answer });
    } catch (refusal) {
      if (isNewest())
        setHeld(before => ({ key, answer: ofKey(before, key)?.answer ?? null, refusal, last: before?.last ?? null }));
    }
  }, [key, latestRead, begin]);

  // Each new round reads again. A layout effect sends the request before the screen is painted.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useLayoutEffect(() => {
    readAgain();
  }, [readAgain, round]);

  const amend = useCallback(
    (change: (answer: Answer) => Answer) => {
      setHeld(before => {
        if (before?.key !== key || before.answer === null) return before;
        const answer = change(before.answer);
        return { ...before, answer, last: answer };
      });
      return readAgain();
    },
    [key, readAgain],
  );

  const { answer = null, refusal = null } = ofKey(held, key) ?? {};
  return { answer, refusal, last: held?.last ?? null, readAgain, amend };
}

const ofKey = <Answer>(held: Held<Answer> | null, key: string | null) => (held?.key === key ? held : null);
