import { type SyntheticEvent, useLayoutEffect, useRef } from 'react';
import { ignorePressAndTypingUntilNoticeClosed, UNSEEN_MS } from './notice.ts';

/**
 * Helps to ignore a press that comes soon after the content `shown` has changed unexpectedly. The returned function calculates
 * the time in ms from that change to the press. If `choice` changed too, the user has selected the new content, so the result is
 * infinite.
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
  // Uses the time of the press, not the current time. A busy page may handle a press late, after the content has already changed.
  return press => (press?.timeStamp ?? performance.now()) - since.current;
}

/**
 * For buttons that act on content that can change by itself. The returned function returns true if a press counts. It ignores
 * presses within `afterMs` ms after `shown` has changed, because the user may not have seen the change yet. If the user's
 * selection (`choice`) changed too, the new content was expected, so the press counts.
 */
export function useIsPressSeen(shown: unknown, choice?: unknown) {
  const seenFor = useMsSinceUnexpectedChange(shown, choice);
  return (press: SyntheticEvent<Element, UIEvent>, afterMs = UNSEEN_MS): boolean => {
    const isSeen = seenFor(press) >= afterMs;
    if (!isSeen) ignorePressAndTypingUntilNoticeClosed(press.nativeEvent);
    return isSeen;
  };
}
