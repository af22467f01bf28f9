import { useEffect, useEffectEvent } from 'react';
import { isCloseKey, isCtrl, isDialogOpen, isReloadKey } from '../keys/window-keys.ts';

type KeySteps = { lock: () => void; refresh: () => void; close: () => void };

/**
 * Ctrl+L locks from anywhere in the window. The browser's keys for a reload refresh the open screen, and those that close the
 * window ask first: the browser itself would drop every unsaved invoice unasked. An open dialog keeps them all away.
 */
export function useShellKeys(steps: KeySteps): void {
  const act = useEffectEvent((event: KeyboardEvent) => {
    const isFree = !event.repeat && !isDialogOpen();
    if (isReloadKey(event)) {
      event.preventDefault();
      if (isFree) steps.refresh();
    } else if (isCloseKey(event)) {
      event.preventDefault();
      if (isFree) steps.close();
    } else if (isCtrl(event, 'L') && isFree) {
      event.preventDefault();
      steps.lock();
    }
  });
  useEffect(() => {
    window.addEventListener('keydown', act);
    return () => window.removeEventListener('keydown', act);
  }, []);
}
