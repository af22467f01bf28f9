import { LOOKS_UP_MS } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef } from 'react';
import { isDialogOpen } from './window-keys.ts';

/**
 * For a form that an answer brings up over `box`. Tells whether what is typed next can be meant for it: the box is in sight, no
 * other field holds typing, and the hands have done nothing since the form was asked for, or rest by now.
 */
export function useRestingHands(box: RefObject<HTMLElement | null>): (askedAt: number) => boolean {
  const lastAct = useRef(0);
  useEffect(() => {
    const act = ({ timeStamp }: Event) => {
      lastAct.current = timeStamp;
    };
    const press = (event: KeyboardEvent) => {
      // Pressed once more by habit, it goes on with nothing.
      if (event.key !== 'Enter') act(event);
    };
    window.addEventListener('keydown', press, true);
    window.addEventListener('pointerdown', act, true);
    return () => {
      window.removeEventListener('keydown', press, true);
      window.removeEventListener('pointerdown', act, true);
    };
  }, []);

  return useCallback(
    askedAt => {
      const field = document.activeElement;
      const holdsTyping = field instanceof HTMLInputElement && field !== box.current && field.value !== '';
      if (!box.current?.checkVisibility() || isDialogOpen() || holdsTyping) return false;
      return lastAct.current <= askedAt || performance.now() - lastAct.current >= LOOKS_UP_MS;
    },
    [box],
  );
}
