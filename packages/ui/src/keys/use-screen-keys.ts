import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { isDialogOpen } from './window-keys.ts';

/**
 * Calls `hear` for every key pressed in the window while `part` is visible. Keys that a field has handled and keys in dialogs are
 * left out.
 */
export function useScreenKeys(part: RefObject<HTMLElement | null>, hear: (event: KeyboardEvent) => void): void {
  const hearKey = useEffectEvent((event: KeyboardEvent) => {
    if (!event.defaultPrevented && !isDialogOpen() && part.current?.checkVisibility()) hear(event);
  });
  // A layout effect adds the listener before the new screen is painted. The previous screen has already removed its listener, so
  // keys pressed in between would be lost.
  useLayoutEffect(() => {
    window.addEventListener('keydown', hearKey);
    return () => window.removeEventListener('keydown', hearKey);
  }, []);
}
