import { LAST_SAVE_EVENT } from '@orvane/requests';
import { useEffect, useEffectEvent } from 'react';
import { blurFocusedField } from '../saving/blur-focused-field.ts';
import { finishSaves } from '../saving/running-saves.ts';
import type { Steps } from './use-page-navigation.ts';

/**
 * Keeps the window open if closing it would discard unsaved text or interrupt a save. `askToClose` then waits for the save or
 * asks the user. The desktop shell suppresses the browser's own question. If the application quits by itself, for example for an
 * update, the window stays open until everything is saved.
 */
export function useAskBeforeClosing(steps: Pick<Steps, 'holdsWindow' | 'askToClose'>): void {
  const hold = useEffectEvent((event: BeforeUnloadEvent) => {
    if (!steps.holdsWindow()) return;
    event.preventDefault();
    setTimeout(steps.askToClose);
  });
  useEffect(() => {
    window.addEventListener('beforeunload', hold);
    window.addEventListener(LAST_SAVE_EVENT, saveBeforeQuit);
    return () => {
      window.removeEventListener('beforeunload', hold);
      window.removeEventListener(LAST_SAVE_EVENT, saveBeforeQuit);
    };
  }, []);
}

function saveBeforeQuit(event: Event) {
  if (!(event instanceof CustomEvent)) return;
  blurFocusedField();
  event.detail.push(finishSaves());
}
