import { type SyntheticEvent, useLayoutEffect, useRef } from 'react';
import { ignorePressAndTyping, UNSEEN_MS } from './notice.ts';

/**
 * Returns a function that tells for how long, in ms, `shown` had been on the screen when a `press` was made, or until now. The time is
 * infinite if `choice` changed with it: then the person brought it up.
 */
export function useVisibleDurationMs(shown: unknown, choice?: unknown): (press?: { timeStamp: number }) => number {
  const last = useRef({ shown, choice });
  const since = useRef(Number.NEGATIVE_INFINITY);
  useLayoutEffect(() => {
    const { current: before } = last;
    last.current = { shown, choice };
    if (choice !== before.choice) since.current = Number.NEGATIVE_INFINITY;
    else if (shown !== before.shown) since.current = performance.now();
  }, [shown, choice]);
  // A busy page may handle a press only after something else has come up.
  return press => (press?.timeStamp ?? performance.now()) - since.current;
}

/**
 * For decisions. Returns a function that tells whether a press was meant for what is `shown` now. If that came up by itself less than
 * `afterMs` before, the press is ignored and the notice shows.
 */
export function useIgnoreEarlyPresses(shown: unknown, choice?: unknown) {
  const seenFor = useVisibleDurationMs(shown, choice);
  return (press: SyntheticEvent<Element, UIEvent>, afterMs = UNSEEN_MS): boolean => {
    const isSeen = seenFor(press) >= afterMs;
    if (!isSeen) ignorePressAndTyping(press.nativeEvent);
    return isSeen;
  };
}
