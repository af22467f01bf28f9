import { isFocusLost } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useRef } from 'react';

/** Brings the keyboard to where work goes on, when a `change` took away what had it. */
export function useLostFocus(change: unknown, goOn: () => void): void {
  const last = useRef(change);
  const bringKeyboard = useEffectEvent(goOn);
  useEffect(() => {
    const hasChanged = last.current !== change;
    last.current = change;
    if (hasChanged && isFocusLost()) bringKeyboard();
  }, [change]);
}
