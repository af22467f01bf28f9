import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';

/**
 * After this many ms without a key press or pointer movement, rows are allowed to move. Users then look at the screen again
 * before they press anything, so they don't hit the wrong row.
 */
const REST_MS = 5000;
const LOOK_MS = 250;

const ACTS = ['pointerdown', 'pointermove', 'keydown', 'wheel'] as const;

/**
 * Calls `onRest` when the list becomes hidden, and after five seconds without a key press or pointer movement. Time in an open
 * dialog doesn't count, because the user may be counting cash to enter there. The returned ref becomes true when the list is
 * hidden. It becomes false when the user works in the list or its open record again.
 */
export function useOnPauseOrHidden(list: RefObject<HTMLElement | null>, onRest: () => void): RefObject<boolean> {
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
