import { useEffect, useEffectEvent } from 'react';
import type { Steps } from './use-page-navigation.ts';

/**
 * Keeps the window open if closing it would discard unsaved text or interrupt a save. `askToClose` then waits for the save or
 * asks the user. The desktop shell suppresses the browser's own question.
 */
export function useAskBeforeClosing(steps: Pick<Steps, 'holdsWindow' | 'askToClose'>): void {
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
