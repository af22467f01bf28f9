import { useEffect, useEffectEvent } from 'react';

const listeners = new Set<() => void>();
/** These listeners are called when a dialog has opened or closed. */
const changeListeners = new Set<() => void>();

export function notifyDialogOpened(): void {
  for (const listener of [...listeners, ...changeListeners]) listener();
}

export function notifyDialogClosed(): void {
  for (const listener of changeListeners) listener();
}

/** Calls `listen` whenever a dialog has opened or closed. Pass this function to `useSyncExternalStore`. */
export function subscribeToDialogs(listen: () => void): () => void {
  changeListeners.add(listen);
  return () => void changeListeners.delete(listen);
}

export function useOnDialogOpened(hear: () => void): void {
  const tell = useEffectEvent(hear);
  useEffect(() => {
    const listener = () => tell();
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }, []);
}
