import { useEffect, useEffectEvent } from 'react';
import { isCloseKey, isCtrl, isDialogOpen, isReloadKey } from '../keys/window-keys.ts';

type KeySteps = { lock: () => void; refresh: () => void; close: () => void };

/**
 * Shortcut keys for the whole window: Ctrl+L locks the computer, the browser's reload keys refresh the page, and its keys for
 * closing the window ask first. Otherwise the browser would discard unsaved invoices. None of them work while a dialog is open.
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
