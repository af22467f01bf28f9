import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { isDialogOpen } from './window-keys.ts';

/**
 * Calls `hear` for every key pressed in the window while `part` is visible. Keys that a field has handled and keys in dialogs are
 * left out.
 */
export function useScreenKeys(part: RefObject<HTMLElement | null>, hear: (event: KeyboardEvent) => void): void {
  const hearKey = useEffectEvent((event: KeyboardEvent) => {
    // Some pages stay mounted while they are hidden behind the open one.
    if (!event.defaultPrevented && !isDialogOpen() && part.current?.checkVisibility()) hear(event);
  });
  // A layout effect adds the listener before the part is painted, because the part that it replaces has already removed its own.
  useLayoutEffect(() => {
    window.addEventListener('keydown', hearKey);
    return () => window.removeEventListener('keydown', hearKey);
  }, []);
}
