import { LOOKS_UP_MS } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef } from 'react';
import { isDialogOpen } from './window-keys.ts';

/** Since a form was asked for: they did nothing, went on and rest by now, or may type next what is not meant for it. */
type Hands = 'still' | 'resting' | 'busy';

/** For a form that an answer brings up over `box`: tells what the hands did since then. */
export function useHandsSince(box: RefObject<HTMLElement | null>): (askedAt: number) => Hands {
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
      if (!box.current?.checkVisibility() || isDialogOpen() || holdsTyping) return 'busy';
      if (lastAct.current <= askedAt) return 'still';
      return performance.now() - lastAct.current >= LOOKS_UP_MS ? 'resting' : 'busy';
    },
    [box],
  );
}
