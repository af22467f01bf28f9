import { dropSecond, UNSEEN_MS } from '@orvane/ui-kit';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';

/** For a question whose answer is recorded though nobody can check it. */
export function useEarlyEnter(isAsked = true) {
  const askedAt = useRef(0);
  useLayoutEffect(() => {
    if (isAsked) askedAt.current = performance.now();
  }, [isAsked]);
  /** For how long, in ms, it had been asked when a key was pressed. */
  const askedFor = ({ timeStamp }: KeyboardEvent): number => timeStamp - askedAt.current;
  return {
    askedFor,
    /** Drops an Enter that came before it could be read, as the second one on the button that led to it, and answers whether it did. */
    dropsEarlyEnter(event: KeyboardEvent): boolean {
      const isEarly = isAsked && event.key === 'Enter' && askedFor(event) < UNSEEN_MS;
      if (isEarly) dropSecond(event.nativeEvent);
      return isEarly;
    },
  };
}
