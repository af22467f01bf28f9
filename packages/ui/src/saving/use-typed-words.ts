import { useEffect, useLayoutEffect, useRef } from 'react';

/** Tells the screen around a panel, in words, what would be lost by leaving it; null when nothing would. */
export function useTypedWords(onDraft: ((words: string | null) => void) | undefined, words: string | null): void {
  const latest = useRef(onDraft);
  latest.current = onDraft;
  // Known before the next key: an Esc pressed at once would else leave unasked.
  useLayoutEffect(() => latest.current?.(words), [words]);
  useEffect(() => () => latest.current?.(null), []);
}
