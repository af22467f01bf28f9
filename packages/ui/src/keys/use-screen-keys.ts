import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { isDialogOpen } from './window-keys.ts';

/** Hears the keys of the whole window while a part is in sight, but for those that a field or a dialog has taken. */
export function useScreenKeys(part: RefObject<HTMLElement | null>, hear: (event: KeyboardEvent) => void): void {
  const hearKey = useEffectEvent((event: KeyboardEvent) => {
    // The shell keeps some screens mounted behind the open one.
    if (!event.defaultPrevented && !isDialogOpen() && part.current?.checkVisibility()) hear(event);
  });
  // Before the part is drawn: the keys of whatever it takes the place of have gone with that.
  useLayoutEffect(() => {
    window.addEventListener('keydown', hearKey);
    return () => window.removeEventListener('keydown', hearKey);
  }, []);
}
