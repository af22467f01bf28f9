import { useEffect, useEffectEvent } from 'react';
import { ACTIVITY, CHECK_MS } from './inactivity-timings.ts';

const MINUTE_MS = 60_000;

/** Runs the step once nobody has touched this computer for so many minutes, and again after as many more. */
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
      // Nothing is looked at while the computer sleeps. What wakes it comes too late to count, and must not reach the screen.
      if (isOver()) event.stopPropagation();
      else last = now();
    }
    // Heard before the controls, since some keep their keys to themselves.
    const heard = { capture: true, passive: true };
    for (const type of ACTIVITY) window.addEventListener(type, noteActivity, heard);
    const timer = setInterval(isOver, CHECK_MS);
    return () => {
      for (const type of ACTIVITY) window.removeEventListener(type, noteActivity, heard);
      clearInterval(timer);
    };
  }, [lockMinutes]);
}

/** Two clocks: the steady one stands still while the computer sleeps, and the other one can be set back. */
const now = () => ({ wall: Date.now(), steady: performance.now() });
