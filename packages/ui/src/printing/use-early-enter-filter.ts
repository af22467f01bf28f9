import { ignoreSecondPress, UNSEEN_MS } from '@orvane/ui-kit';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';

/**
 * Ignores an Enter pressed before the user could read a question such as "Did it print?". The application can't check the answer,
 * so a wrong one would be recorded.
 */
export function useEarlyEnterFilter(isAsked = true) {
  const askedAt = useRef(0);
  useLayoutEffect(() => {
    if (isAsked) askedAt.current = performance.now();
  }, [isAsked]);
  /** How long the question had been visible when a key was pressed, in ms. */
  const askedFor = ({ timeStamp }: KeyboardEvent): number => timeStamp - askedAt.current;
  return {
    askedFor,
    /**
     * Ignores an Enter that came before the user could read the question, for example because Enter was pressed twice on the
     * previous button. Returns whether the key was ignored.
     */
    dropsEarlyEnter(event: KeyboardEvent): boolean {
      const isEarly = isAsked && event.key === 'Enter' && askedFor(event) < UNSEEN_MS;
      if (isEarly) ignoreSecondPress(event.nativeEvent);
      return isEarly;
    },
  };
}
