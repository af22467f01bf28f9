import { useEffect, useEffectEvent, useLayoutEffect } from 'react';

/** Tells the screen around a panel, in words, what would be lost by leaving it; null when nothing would. */
export function useTypedWords(onDraft: ((words: string | null) => void) | undefined, words: string | null): void {
  const tell = useEffectEvent((words: string | null) => onDraft?.(words));
  // Known before the next key: an Esc pressed at once would else leave unasked.
  useLayoutEffect(() => tell(words), [words]);
  useEffect(() => () => tell(null), []);
}
