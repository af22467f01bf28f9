import { useEffect, useEffectEvent } from 'react';

const listeners = new Set<() => void>();

export function tellDialogOpening(): void {
  for (const listener of listeners) listener();
}

/** Calls `hear` each time any dialog opens. */
export function useDialogOpening(hear: () => void): void {
  const tell = useEffectEvent(hear);
  useEffect(() => {
    const listener = () => tell();
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }, []);
}
