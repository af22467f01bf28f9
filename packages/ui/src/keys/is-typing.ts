import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { BOXES } from './letter-key.ts';

/** Whether a person types in a box now: what comes later must not take the keyboard out of it, or the next letters would act. */
export const isTyping = (): boolean => document.activeElement?.matches(BOXES) ?? false;

const ACTS = ['keydown', 'pointerdown', 'input'] as const;

/**
 * For a place that asks for the keyboard and may come up later. Tells whether the person has gone on to type elsewhere since: a
 * box that took the focus by itself as it appeared is left again.
 */
export function useTypesElsewhere(ask: unknown): () => boolean {
  const from = useRef<Element | null>(null);
  const hasActed = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Each new request starts a new observation.
  useLayoutEffect(() => {
    from.current = document.activeElement;
    hasActed.current = false;
    const act = () => {
      hasActed.current = true;
    };
    for (const name of ACTS) window.addEventListener(name, act, true);
    return () => {
      for (const name of ACTS) window.removeEventListener(name, act, true);
    };
  }, [ask]);
  return useCallback(() => hasActed.current && isTyping() && document.activeElement !== from.current, []);
}

/** For a place that has asked for the keyboard: it takes it out of no box in which the person types on, or which they emptied. */
export function useEndedByTyping(ask: RefObject<{ from: Element | null } | null>): void {
  useEffect(() => {
    const end = (event: Event) => {
      const isOtherKey = event instanceof KeyboardEvent && event.key !== 'Escape';
      if (!isOtherKey && event.target === ask.current?.from) ask.current = null;
    };
    for (const name of ['input', 'keydown']) window.addEventListener(name, end, true);
    return () => {
      for (const name of ['input', 'keydown']) window.removeEventListener(name, end, true);
    };
  }, [ask]);
}
