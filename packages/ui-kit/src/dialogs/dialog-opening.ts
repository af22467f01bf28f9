/*
 * Tells each mounted `useOnDialogOpened` that a dialog has opened, synchronously and through its
 * latest `hear`, without subscribing again on every render.
 */
import { useEffect, useEffectEvent } from 'react';

const listeners = new Set<() => void>();

export function notifyDialogOpened(): void {
  for (const listener of listeners) listener();
}

export function useOnDialogOpened(hear: () => void): void {
  const tell = useEffectEvent(hear);
  useEffect(() => {
    const listener = () => tell();
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }, []);
}
