import { type SyntheticEvent, useLayoutEffect, useRef } from 'react';
import { ignorePressAndTypingUntilNoticeClosed, UNSEEN_MS } from './notice.ts';

/**
 * Returns a function that calculates for how many ms the content `shown` had been visible before a press. A press soon after a
 * change may be a mistake. If the user has selected other content (`choice` changed too), the change was expected, so the result
 * is infinite.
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
 * For buttons that act on content that can change by itself. The returned function returns true if a press counts. It ignores
 * presses within `afterMs` ms after `shown` has changed, because the user may not have seen the change yet. If `choice` changed
 * too, the user expected the new content, so the press counts.
 */
export function useIsPressSeen(shown: unknown, choice?: unknown) {
  const seenFor = useMsSinceUnexpectedChange(shown, choice);
  return (press: SyntheticEvent<Element, UIEvent>, afterMs = UNSEEN_MS): boolean => {
    const isSeen = seenFor(press) >= afterMs;
    if (!isSeen) ignorePressAndTypingUntilNoticeClosed(press.nativeEvent);
    return isSeen;
  };
}
