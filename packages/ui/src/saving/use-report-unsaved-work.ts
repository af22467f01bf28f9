import { useEffect, useEffectEvent, useLayoutEffect } from 'react';

/** Tells the surrounding page what unsaved work would be lost by closing the panel. Null means that nothing would be lost. */
export function useReportUnsavedWork(onDraft: ((words: string | null) => void) | undefined, description: string | null): void {
  const tell = useEffectEvent((words: string | null) => onDraft?.(words));
  // A layout effect runs before the next key press. With a normal effect, Esc pressed right after typing could close the panel
  // without asking.
  useLayoutEffect(() => tell(description), [description]);
  useEffect(() => () => tell(null), []);
}
