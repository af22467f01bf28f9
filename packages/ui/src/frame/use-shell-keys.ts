import { useEffect, useEffectEvent } from 'react';
import { isCloseKey, isCtrl, isDialogOpen, isReloadKey } from '../keys/window-keys.ts';

type KeySteps = { lock: () => void; refresh: () => void; close: () => void };

/**
 * Handles the shortcuts of the whole window. They have no effect while a dialog is open. Ctrl+L locks the application. The
 * browser's own shortcuts for reloading and closing the window are replaced, because they would discard unsaved invoices.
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
