import { LOOKS_UP_MS } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef } from 'react';
import { isDialogOpen } from './window-keys.ts';

/**
 * What the user has done since requesting a form. "still": neither typed nor clicked; "resting": typed or clicked, then paused;
 * "busy": may be typing now.
 */
type Hands = 'still' | 'resting' | 'busy';

/**
 * Returns a function that tells what the user has done since `askedAt`, when a form was requested from the search box `box`. The
 * form must not open while the user is "busy". The function also returns "busy" if the box is hidden, a dialog is open, or the
 * focus is in another field with text.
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
