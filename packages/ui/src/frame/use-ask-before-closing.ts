import { useEffect, useEffectEvent } from 'react';
import type { Steps } from './use-page-navigation.ts';

/**
 * If there is unsaved text, the window stays open until the user has confirmed closing it. The desktop shell suppresses the
 * browser's own question.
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
