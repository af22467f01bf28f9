import { isFocusLost } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useRef } from 'react';

/**
 * Calls `goOn` if the focus is lost when `change` gets a new value, for example because the focused button has disappeared.
 * `goOn` should move the focus to where the user continues.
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
