import { useEffect, useEffectEvent } from 'react';

const listeners = new Set<() => void>();

export function tellDialogOpening(): void {
  for (const listener of listeners) listener();
}

/** Hears each dialog of the window as it opens. */
export function useDialogOpening(hear: () => void): void {
  const tell = useEffectEvent(hear);
  useEffect(() => {
    const listener = () => tell();
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }, []);
}
