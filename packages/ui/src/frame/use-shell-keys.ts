import { useEffect, useEffectEvent } from 'react';
import { isCloseKey, isCtrl, isDialogOpen, isReloadKey } from '../keys/window-keys.ts';

type KeySteps = { lock: () => void; refresh: () => void; close: () => void };

/**
 * Replaces the browser's shortcuts for reloading and closing the window, which would discard unsaved invoices. Also locks the
 * application on Ctrl+L, even while a dialog is open.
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
    }
  });
  const lock = useEffectEvent((event: KeyboardEvent) => {
    if (!isCtrl(event, 'L') || event.repeat) return;
    event.preventDefault();
    steps.lock();
  });
  useEffect(() => {
    window.addEventListener('keydown', act);
    // Some controls stop the propagation of their events. So this listener runs before theirs, in the capture phase.
    document.addEventListener('keydown', lock, true);
    return () => {
      window.removeEventListener('keydown', act);
      document.removeEventListener('keydown', lock, true);
    };
  }, []);
}
