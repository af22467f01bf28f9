import { type SyntheticEvent, useLayoutEffect, useRef } from 'react';
import { dropUnseen, UNSEEN_MS } from './missed.ts';

/**
 * Answers for how long, in ms, the person could see what is `shown` now when they made a `press`, or up to this moment. What came
 * with a `choice` of theirs they know.
 */
export function useSeen(shown: unknown, choice?: unknown): (press?: { timeStamp: number }) => number {
  const last = useRef({ shown, choice });
  const since = useRef(Number.NEGATIVE_INFINITY);
  useLayoutEffect(() => {
    const { current: before } = last;
    last.current = { shown, choice };
    if (choice !== before.choice) since.current = Number.NEGATIVE_INFINITY;
    else if (shown !== before.shown) since.current = performance.now();
  }, [shown, choice]);
  // A busy page hears a press late, when something else may have come.
  return press => (press?.timeStamp ?? performance.now()) - since.current;
}

/**
 * For what people decide on. Answers whether a press was made for what is `shown` now; where it came, changed or moved by itself,
 * one that comes sooner than `afterMs` is dropped, with all that is typed after it.
 */
export function usePressSeen(shown: unknown, choice?: unknown) {
  const seenFor = useSeen(shown, choice);
  return (press: SyntheticEvent<Element, UIEvent>, afterMs = UNSEEN_MS): boolean => {
    const isSeen = seenFor(press) >= afterMs;
    if (!isSeen) dropUnseen(press.nativeEvent);
    return isSeen;
  };
}
