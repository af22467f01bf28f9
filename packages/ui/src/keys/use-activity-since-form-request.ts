import { LOOKS_UP_MS } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef } from 'react';
import { isDialogOpen } from './window-keys.ts';

/**
 * What the user has done since requesting a form. "still": neither typed nor clicked; "resting": typed or clicked, then paused;
 * "busy": may be typing now.
 */
type Hands = 'still' | 'resting' | 'busy';

/**
 * Returns a function that tells whether the user has typed or clicked since pressing Enter in the search box `box`. Enter opens a
 * form once the search has finished, but not while the user is "busy". If the box is hidden, the function also returns "busy".
 */
export function useActivitySinceFormRequest(box: RefObject<HTMLElement | null>): (askedAt: number) => Hands {
  const lastAct = useRef(0);
  useEffect(() => {
    const act = ({ timeStamp }: Event) => {
      lastAct.current = timeStamp;
    };
    const press = (event: KeyboardEvent) => {
      // The form opens when the search has finished, but not while the user is typing. Enter doesn't count as typing, because
      // users often press it twice out of habit.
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
