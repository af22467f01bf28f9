import { type SyntheticEvent, useLayoutEffect, useRef } from 'react';
import { ignorePressAndTyping, UNSEEN_MS } from './notice.ts';

/**
 * Returns a function that calculates for how many ms `shown` had been visible before a key press. The result is infinite if
 * `choice` changed too, because the user then expected the new content.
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
  // If the page is busy, it may handle a press late, when something else is already shown. So the time of the press counts.
  return press => (press?.timeStamp ?? performance.now()) - since.current;
}

/**
 * For buttons that decide something. The returned function ignores a press if `shown` has changed within the last `afterMs` ms,
 * unless `choice` changed too.
 */
export function useIgnoreEarlyPresses(shown: unknown, choice?: unknown) {
  const seenFor = useVisibleDurationMs(shown, choice);
  return (press: SyntheticEvent<Element, UIEvent>, afterMs = UNSEEN_MS): boolean => {
    const isSeen = seenFor(press) >= afterMs;
    if (!isSeen) ignorePressAndTyping(press.nativeEvent);
    return isSeen;
  };
}
