import { type SyntheticEvent, useLayoutEffect, useRef } from 'react';
import { ignorePressAndTypingUntilNoticeClosed, UNSEEN_MS } from './notice.ts';

/**
 * Returns a function that calculates for how many ms `shown` had been visible before a press. A press soon after a change may be
 * a mistake. If `choice` changed too, the user expected the new content, so the result is infinite.
 */
export function useMsSinceUnexpectedChange(shown: unknown, choice?: unknown): (press?: { timeStamp: number }) => number {
  const last = useRef({ shown, choice });
  const since = useRef(Number.NEGATIVE_INFINITY);
  useLayoutEffect(() => {
    const { current: before } = last;
    last.current = { shown, choice };
    if (choice !== before.choice) since.current = Number.NEGATIVE_INFINITY;
    else if (shown !== before.shown) since.current = performance.now();
  }, [shown, choice]);
  // Measures up to the time of the press, not up to now. A busy page may handle a press late, when something else is already
  // shown.
  return press => (press?.timeStamp ?? performance.now()) - since.current;
}

/**
 * For buttons that decide something. The returned function returns whether a press counts. It ignores the press and returns false
 * if `shown` has changed within the last `afterMs` ms. If `choice` changed too, the user expected the new content, so the press
 * counts.
 */
export function useIsPressSeen(shown: unknown, choice?: unknown) {
  const seenFor = useMsSinceUnexpectedChange(shown, choice);
  return (press: SyntheticEvent<Element, UIEvent>, afterMs = UNSEEN_MS): boolean => {
    const isSeen = seenFor(press) >= afterMs;
    if (!isSeen) ignorePressAndTypingUntilNoticeClosed(press.nativeEvent);
    return isSeen;
  };
}
