import { useEffect, useRef } from 'react';
import { isCloseKey, isCtrl, isDialogOpen, isReloadKey } from '../keys/window-keys.ts';

type KeySteps = { lock: () => void; refresh: () => void; close: () => void };

/**
 * Ctrl+L locks from anywhere in the window. The browser's keys for a reload refresh the open screen, and those that close the
 * window ask first: the browser itself would drop every unsaved invoice unasked. An open dialog keeps them all away.
 */
export function useShellKeys(steps: KeySteps): void {
  const latest = useRef(steps);
  latest.current = steps;
  useEffect(() => {
    function act(event: KeyboardEvent) {
      const isFree = !event.repeat && !isDialogOpen();
      if (isReloadKey(event)) {
        event.preventDefault();
        if (isFree) latest.current.refresh();
      } else if (isCloseKey(event)) {
        event.preventDefault();
        if (isFree) latest.current.close();
      } else if (isCtrl(event, 'L') && isFree) {
        event.preventDefault();
        latest.current.lock();
      }
    }
    window.addEventListener('keydown', act);
    return () => window.removeEventListener('keydown', act);
  }, []);
}
