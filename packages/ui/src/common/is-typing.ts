import { useCallback, useLayoutEffect, useRef } from 'react';
import { BOXES } from './letter-key.ts';

/** Whether a person types in a box now: what comes later must not take the keyboard out of it, or the next letters would act. */
export const isTyping = (): boolean => document.activeElement?.matches(BOXES) ?? false;

/** For a place that asks for the keyboard and may come up later. Tells whether the person has gone on to type elsewhere since. */
export function useTypesElsewhere(ask: unknown): () => boolean {
  const from = useRef<Element | null>(null);
  useLayoutEffect(() => {
    from.current = document.activeElement;
  }, [ask]);
  return useCallback(() => isTyping() && document.activeElement !== from.current, []);
}
