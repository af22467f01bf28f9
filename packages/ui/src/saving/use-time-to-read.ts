import { useLayoutEffect, useRef } from 'react';

const HABIT_MS = 500;

/**
 * For a question that is answered by the press that asked it, made again. Tells whether it has stood long enough to be read: the
 * second of a habitual double press was made before it was there.
 */
export function useTimeToRead(question: unknown): () => boolean {
  const since = useRef(0);
  useLayoutEffect(() => {
    since.current = performance.now();
  }, [question]);
  return () => performance.now() - since.current >= HABIT_MS;
}
