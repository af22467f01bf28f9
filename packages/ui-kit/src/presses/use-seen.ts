import { useLayoutEffect, useRef } from 'react';

/**
 * For what people decide on. Answers for how long, in ms, they can have seen what is `shown` now: where it came with a `choice` of
 * theirs they know it, where it came, changed or moved by itself they need `UNSEEN_MS`.
 */
export function useSeen(shown: unknown, choice?: unknown): () => number {
  const last = useRef({ shown, choice });
  const since = useRef(Number.NEGATIVE_INFINITY);
  useLayoutEffect(() => {
    const { current: before } = last;
    last.current = { shown, choice };
    if (choice !== before.choice) since.current = Number.NEGATIVE_INFINITY;
    else if (shown !== before.shown) since.current = performance.now();
  }, [shown, choice]);
  return () => performance.now() - since.current;
}
