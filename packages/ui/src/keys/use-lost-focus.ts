import { isFocusLost } from '@orvane/ui-kit';
import { useEffect, useRef } from 'react';

/** Brings the keyboard to where work goes on, when a `change` took away what had it. */
export function useLostFocus(change: unknown, goOn: () => void): void {
  const last = useRef(change);
  const latestGoOn = useRef(goOn);
  latestGoOn.current = goOn;
  useEffect(() => {
    const hasChanged = last.current !== change;
    last.current = change;
    if (hasChanged && isFocusLost()) latestGoOn.current();
  }, [change]);
}
