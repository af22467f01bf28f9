import { useEffect, useRef } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';

/** Whoever presses and moves nothing for so long, in ms, looks again before they press. */
const REST_MS = 5000;
const LOOK_MS = 250;

const ACTS = ['pointerdown', 'pointermove', 'keydown', 'wheel'] as const;

/** Calls back whenever the hands have rested. Over an open dialog they don't: that may ask them to count cash. */
export function useRests(onRest: () => void): void {
  const latest = useRef(onRest);
  latest.current = onRest;
  useEffect(() => {
    let since = performance.now();
    const act = () => {
      since = performance.now();
    };
    const timer = setInterval(() => {
      if (topDialog()) act();
      if (performance.now() - since < REST_MS) return;
      act();
      latest.current();
    }, LOOK_MS);
    for (const kind of ACTS) window.addEventListener(kind, act, { capture: true, passive: true });
    return () => {
      clearInterval(timer);
      for (const kind of ACTS) window.removeEventListener(kind, act, { capture: true });
    };
  }, []);
}
