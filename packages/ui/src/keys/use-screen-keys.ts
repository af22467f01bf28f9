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
  // Adds the listener before the new screen is painted. A normal effect would run later, and miss the keys pressed in between.
  useLayoutEffect(() => {
    window.addEventListener('keydown', hearKey);
    return () => window.removeEventListener('keydown', hearKey);
  }, []);
}
