import { useEffect, useEffectEvent } from 'react';
import { ACTIVITY, CHECK_MS } from './inactivity-timings.ts';

const MINUTE_MS = 60_000;
/** `PressGuard` stops the `keydown` of ignored keys, but not their `keyup`. Such a key also shows that the user isn't idle. */
const HEARD = [...ACTIVITY, 'keyup'] as const;

/** Calls `onIdle` after `lockMinutes` without user activity, and again after each further period of that length. */
export function useInactivity(lockMinutes: number, onIdle: () => void): void {
  const tellIdle = useEffectEvent(onIdle);
  useEffect(() => {
    let last = now();
    function isOver(): boolean {
      const { wall, steady } = now();
      if (Math.max(wall - last.wall, steady - last.steady) < lockMinutes * MINUTE_MS) return false;
      last = now();
      tellIdle();
      return true;
    }
    function noteActivity(event: Event) {
      // Timers don't run while the computer sleeps. If the user was away too long, the key or click that woke the computer must
      // not act on the page.
      if (isOver()) event.stopPropagation();
      else last = now();
    }
    // Listens in the capture phase, because some controls stop the propagation of their events.
    const heard = { capture: true, passive: true };
    for (const type of HEARD) window.addEventListener(type, noteActivity, heard);
    const timer = setInterval(isOver, CHECK_MS);
    return () => {
      for (const type of HEARD) window.removeEventListener(type, noteActivity, heard);
      clearInterval(timer);
    };
  }, [lockMinutes]);
}

/** Reads two clocks: `performance.now()` may stop while the computer sleeps, and the system time can be set back. */
const now = () => ({ wall: Date.now(), steady: performance.now() });
