import { useEffect, useRef } from 'react';
import { isCtrl, isDialogOpen } from '../window-keys.ts';

/** Ctrl+L locks from anywhere in the window, but not under an open dialog. */
export function useLockKey(lock: () => void): void {
  const latestLock = useRef(lock);
  latestLock.current = lock;
  useEffect(() => {
    function lockOnKey(event: KeyboardEvent) {
      if (!isCtrl(event, 'L') || event.repeat || isDialogOpen()) return;
      event.preventDefault();
      latestLock.current();
    }
    window.addEventListener('keydown', lockOnKey);
    return () => window.removeEventListener('keydown', lockOnKey);
  }, []);
}
