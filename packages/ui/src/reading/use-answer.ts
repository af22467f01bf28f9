import { useLatest } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useState } from 'react';
import { useNewestRequest } from './use-newest-request.ts';

export type Answered<Answer> = {
  /**
   * The last response for the current `key`, or null before the first one. It stays while the data is reloaded, and also if that
   * fails.
   */
  answer: Answer | null;
  /** The error of the newest attempt to load the data for the hook's current `key`. Null if the attempt succeeded. */
  refusal: unknown;
  /**
   * The last response, even if the hook's `key` has changed since then. Useful to show old data until the new data has loaded.
   */
  last: Answer | null;
  /** Reloads now. Resolves once the read has succeeded or failed. */
  readAgain: () => Promise<void>;
  /**
   * Applies a change to the data at once, then reloads. Reads that started earlier are ignored, since they would undo the change.
   */
  amend: (change: (answer: Answer) => Answer) => Promise<void>;
};

/** Whether the first response for the current `key` is still awaited. Also true if `key` is null. */
export const isLoading = ({ answer, refusal }: Pick<Answered<unknown>, 'answer' | 'refusal'>): boolean =>
  answer === null && refusal === null;

type Held<Answer> = { key: string } & Pick<Answered<Answer>, 'answer' | 'refusal' | 'last'>;

/** Loads the data identified by `key`, and reloads it when `key` or `round` changes. If `key` is null, nothing is loaded. */
export function useAnswer<Answer>(key: string | null, read: () => Promise<Answer>, round: unknown = 0): Answered<Answer> {
  const [held, setHeld] = useState<Held<Answer> | null>(null);
  const latestRead = useLatest(read);
  const begin = useNewestRequest();

  const readAgain = useCallback(async () => {
    // `begin` is also called if the key is null, so that responses for the old key are ignored.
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

  // Callers change `round` to load the data again, so this effect depends on it. A layout effect sends the request before the
  // page is painted.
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
