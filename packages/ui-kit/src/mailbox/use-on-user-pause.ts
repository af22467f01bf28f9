import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';

/** Whoever presses and moves nothing for so long, in ms, looks again before they press. */
const REST_MS = 5000;
const LOOK_MS = 250;

const ACTS = ['pointerdown', 'pointermove', 'keydown', 'wheel'] as const;

/**
 * Calls back whenever the hands have rested, or work elsewhere since the list is out of sight. Over an open dialog they don't rest:
 * that may ask them to count cash. Tells whether nobody has worked here since the list was out of sight.
 */
export function useOnUserPause(list: RefObject<HTMLElement | null>, onRest: () => void): RefObject<boolean> {
  const tellRest = useEffectEvent(onRest);
  const isLeft = useRef(false);
  useEffect(() => {
    let since = performance.now();
    const act = ({ target }: Event) => {
      since = performance.now();
      if (target instanceof Node && list.current?.closest('[data-mailbox]')?.contains(target)) isLeft.current = false;
    };
    const timer = setInterval(() => {
      const wasLeft = isLeft.current;
      if (!list.current?.checkVisibility()) isLeft.current = true;
      if (topDialog()) since = performance.now();
      const isResting = performance.now() - since >= REST_MS;
      if (isResting) since = performance.now();
      if (isResting || isLeft.current !== wasLeft) tellRest();
    }, LOOK_MS);
    for (const kind of ACTS) window.addEventListener(kind, act, { capture: true, passive: true });
    return () => {
      clearInterval(timer);
      for (const kind of ACTS) window.removeEventListener(kind, act, { capture: true });
    };
  }, [list]);
  return isLeft;
}
