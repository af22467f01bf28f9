import { LOOKS_UP_MS } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef } from 'react';
import { isDialogOpen } from './window-keys.ts';

/**
 * What the user has done since asking for a form. "still": nothing; "resting": typed or clicked, then paused; "busy": may still
 * be typing.
 */
type Hands = 'still' | 'resting' | 'busy';

/**
 * Enter in the search box `box` opens a form, but only after the search has finished. The returned function tells whether the
 * user has typed or clicked meanwhile. If the box is hidden, the function returns "busy".
 */
export function useActivitySinceFormRequest(box: RefObject<HTMLElement | null>): (askedAt: number) => Hands {
  const lastAct = useRef(0);
  useEffect(() => {
    const act = ({ timeStamp }: Event) => {
      lastAct.current = timeStamp;
    };
    const press = (event: KeyboardEvent) => {
      // Enter doesn't count as typing. Users often press it twice out of habit, and the form should still open at once.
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
      if (!box.current?.checkVisibility() || isDialogOpen() || holdsTyping) return 'busy';
      if (lastAct.current <= askedAt) return 'still';
      return performance.now() - lastAct.current >= LOOKS_UP_MS ? 'resting' : 'busy';
    },
    [box],
  );
}
