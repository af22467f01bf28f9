import { useEffect, useRef } from 'react';
import type { Steps } from './use-steps.ts';

/** Keeps the window open while typed work would go with it, and asks. The shell of the desktop answers the browser's own question. */
export function useHeldWindow(steps: Pick<Steps, 'holdsWindow' | 'askToClose'>): void {
  const latest = useRef(steps);
  latest.current = steps;
  useEffect(() => {
    function hold(event: BeforeUnloadEvent) {
      if (!latest.current.holdsWindow()) return;
      event.preventDefault();
      setTimeout(() => latest.current.askToClose());
    }
    window.addEventListener('beforeunload', hold);
    return () => window.removeEventListener('beforeunload', hold);
  }, []);
}
