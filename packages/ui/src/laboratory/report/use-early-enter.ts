import { dropSecond, UNSEEN_MS } from '@orvane/ui-kit';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';

/**
 * For a question whose answer is recorded though nobody can check it. Drops an Enter that came before it could be read, as the
 * second one on the button that led to it, and answers whether it did.
 */
export function useEarlyEnter(isAsked = true): (event: KeyboardEvent) => boolean {
  const askedAt = useRef(0);
  useLayoutEffect(() => {
    if (isAsked) askedAt.current = performance.now();
  }, [isAsked]);
  return event => {
    const isEarly = isAsked && event.key === 'Enter' && event.timeStamp - askedAt.current < UNSEEN_MS;
    if (isEarly) dropSecond(event.nativeEvent);
    return isEarly;
  };
}
