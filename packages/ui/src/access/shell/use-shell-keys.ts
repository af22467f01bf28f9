import { useEffect, useRef } from 'react';
import { isCtrl, isDialogOpen, isReloadKey } from '../../common/window-keys.ts';

type KeySteps = { lock: () => void; refresh: () => void };

/**
 * Ctrl+L locks from anywhere in the window. The browser's keys for a reload refresh the open screen: the page itself would drop
 * every unsaved invoice unasked. An open dialog keeps both away.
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
      } else if (isCtrl(event, 'L') && isFree) {
        event.preventDefault();
        latest.current.lock();
      }
    }
    window.addEventListener('keydown', act);
    return () => window.removeEventListener('keydown', act);
  }, []);
}
