import { isFocusLost } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useRef } from 'react';

/**
 * Calls `goOn` when `change` has changed and the focused element disappeared with it. `goOn` should move the focus to where the
 * user continues.
 */
export function useLostFocus(change: unknown, goOn: () => void): void {
  const last = useRef(change);
  const bringKeyboard = useEffectEvent(goOn);
  useEffect(() => {
    const hasChanged = last.current !== change;
    last.current = change;
    if (hasChanged && isFocusLost()) bringKeyboard();
  }, [change]);
}
