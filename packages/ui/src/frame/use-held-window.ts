import { useEffect, useEffectEvent } from 'react';
import type { Steps } from './use-steps.ts';

/** Keeps the window open while typed work would go with it, and asks. The shell of the desktop answers the browser's own question. */
export function useHeldWindow(steps: Pick<Steps, 'holdsWindow' | 'askToClose'>): void {
  const hold = useEffectEvent((event: BeforeUnloadEvent) => {
    if (!steps.holdsWindow()) return;
    event.preventDefault();
    setTimeout(steps.askToClose);
  });
  useEffect(() => {
    window.addEventListener('beforeunload', hold);
    return () => window.removeEventListener('beforeunload', hold);
  }, []);
}
